#include "base/std.h"
