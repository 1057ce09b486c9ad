#include "engine3d/library.h"

#include "tests/engine3d/memoryfiles.h"

#include <gtest/gtest.h>

TEST(ObjectLibrary, NumbersAreWrittenAndReadHighestByteFirst) {
    MemoryFiles files;
    const Bytes& written = files["model"];
    const ObjectFile file = objectFileOpen("model", objectFileForWriting);
    objectWriteU32BE(file, 0x464F524D);
    objectWriteU16BE(file, 0x12345);
    objectWriteU8(file, 0x1FF);
    objectWriteFloatBE(file, 1.0f);
    EXPECT_EQ(written, (Bytes{'F', 'O', 'R', 'M', 0x23, 0x45, 0xFF, 0x3F, 0x80, 0, 0}));
    EXPECT_EQ(objectReadU32BE(file), 0x464F524Du);
    EXPECT_EQ(objectReadU16BE(file), 0x2345);
    EXPECT_EQ(objectReadU8(file), 0xFF);
    EXPECT_EQ(objectReadFloatBE(file), 1.0f);
    objectFileClose(file);

    std::vector<uint8_t> whole;
    EXPECT_TRUE(objectFileReadWhole("model", whole));
    EXPECT_EQ(whole, written);
    EXPECT_FALSE(objectFileReadWhole("other", whole));
}

TEST(ObjectLibrary, NothingHappensWithoutHooks) {
    EXPECT_EQ(objectFileOpen("model", 0), nullptr);
    EXPECT_EQ(objectReadU32BE(nullptr), 0u);
    EXPECT_EQ(objectLibPrintf("%d", 5), 0);
    EXPECT_FALSE(objectLoadImage("hull.pcx"));
}

TEST(ObjectLibrary, MessagesReachTheSinkFormatted) {
    std::string heard;
    objectSetMessageSink([&heard](std::string_view text) { heard = text; });
    EXPECT_EQ(objectLibPrintf("Too many points %d!!!\n", 33), 22);
    EXPECT_EQ(heard, "Too many points 33!!!\n");
    objectSetMessageSink(nullptr);
}

TEST(ObjectLibrary, ErrorTextNamesTheModulesThatFailed) {
    EXPECT_EQ(objectLibErrorText(0), "No errors\n");
    EXPECT_EQ(objectLibErrorText(objectLibSpritesFailed), "No errors\n");
    EXPECT_EQ(objectLibErrorText(objectLibPolygonsFailed | objectLibLightsFailed),
              "light: No errors.\npoly: No errors\n");
}
