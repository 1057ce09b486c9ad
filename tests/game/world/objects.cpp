#include "engine3d/scene.h"
#include "game/ship/handles.h"
#include "tests/game/world/space.h"

TEST(ObjectFile, ReadsAnimationsAndSortsItsLevels) {
    const ObjectData data = objectDataParse(
        "buoy",
        "# a buoy\nName: Buoy\ntype: Asteroid\ntexture: dark\nrange: far: 300\n"
        "range: near: 100\nrange: 7\nanimation: open: -b_door.lws: DEFAULT\n"
        "animation: default: +b_def\nanimation: a.sco: b.x\nanimation: b.sco: a.x\n");
    EXPECT_EQ(data.type, ObjectType::asteroid);
    EXPECT_EQ(data.textureFolder, "objects/buoy/dark");
    ASSERT_EQ(data.ranges.size(), 2u);
    EXPECT_EQ(data.ranges[0].folder, "near/");
    ASSERT_EQ(data.animations.size(), 4u);
    const ObjectAnimation& open = data.animations[0];
    EXPECT_EQ(std::tie(open.file, open.direction, open.followOn), std::tuple("b_door.sco", -1, 1));
    EXPECT_EQ(data.animations[1].followOn, -1);
    EXPECT_EQ(objmgrAnimationFileName(data.animations, "far/", "a.sco"), "far/a.sco")
        << "aliases in a circle end";
}

TEST_F(Space, ObjectsComeFromTheirDefinitionsAndCoronasStandLast) {
    for (const std::string name : {"corona", "planet"}) {
        const std::string path = "objects/" + name + "/";
        folder.put(path + name + ".obj", "Name: A " + name + "\nType: " + name +
                                             "\nAnimation: default: " + name + "_def.lws\n");
        putLump(path + "obj/a.lwo", 40);
        folder.put(path + name + "_def.lws",
                   make::packScene({.lastFrame = 9, .objects = {{.file = "a.lwo"}}}));
    }
    objmgrLoadDefinitions();
    EXPECT_EQ(objmgrGetDefinitions()[0].name, "planet");
    WorldObject* const first = objmgrCreate(objmgrFindDefinition("a PLANET")->name, 1, 2, 3);
    WorldObject* const corona = objmgrCreate("corona", 0, 0, 0);
    WorldObject* const second = objmgrCreate("planet", 0, 0, 0);
    EXPECT_EQ(first->name, "A planet");
    EXPECT_TRUE(first->animating);
    EXPECT_NEAR(second->object->radius, 40, 0.01);
    EXPECT_EQ(objmgrNext(nullptr), second);
    EXPECT_EQ(objmgrPrev(nullptr), corona);
    EXPECT_EQ(objmgrFindPrevOfType(nullptr, ObjectType::planet), first);

    const uint32_t handle = interpretGetObjectHandle(second);
    objmgrSetDeleteHook(second, [first](WorldObject* self) {
        objmgrDelete(self);
        objmgrDelete(first);
    });
    second->lifetime = 0;
    objmgrDrawAll();
    EXPECT_EQ(interpretFindObj(handle), nullptr);
    EXPECT_EQ(objmgrNext(nullptr), corona);
}

TEST_F(Space, DebrisIsLimitedAgesAndDriftsIntoTheNextSystem) {
    const ObjectTree model(objectCreate());
    for (int i = 0; i < maxWorldObjects; ++i)
        ASSERT_TRUE(objmgrWrap3DObject(model.get(), ObjectType::debris));
    EXPECT_EQ(objmgrWrap3DObject(model.get(), ObjectType::debris), nullptr);

    WorldObject* const piece = objmgrNext(nullptr);
    piece->lifetime = 30;
    piece->location = home;
    piece->object->position = {systemHalfWidth, 0, 0};
    piece->object->localVelocity = {16, 0, 0};
    setFrameTime(50);
    objmgrUpdateAll();
    EXPECT_EQ(piece->lifetime, 0);
    EXPECT_EQ(piece->location.system, (Location::Triple{5, 5, 6}));
    EXPECT_NEAR(piece->object->position.x, -systemHalfWidth, 32);
    EXPECT_TRUE(objmgrClear());
    EXPECT_EQ(objmgrWrap3DObject(model.get(), ObjectType::debris), nullptr);
}
