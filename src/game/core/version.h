// The version of this release. The game starts only if data/files/qel.cfg names the same one, and
// joins only network games of the same one.
#pragma once

constexpr char gameVersion[] = "1.0.2";
