// The records of the game, by name only, so that headers stay cheap.
#pragma once

class ProcRef;
struct Agent;
struct BoardingParty;
struct Camera;
struct Light;
struct MissionWorld;
struct Object3D;
struct PeopleGroup;
struct Polygon;
struct Resource;
struct ScriptArg;
struct ScriptProgram;
struct Ship;
struct ShipClass;
struct Shot;
struct Sound;
struct SoundSlot;
struct SpriteInstance;
struct StarSystem;
struct WeaponMount;
struct WorldObject;
