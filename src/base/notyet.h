// NOT_YET() marks the body of a function that is still to be built. It logs the name once.
#pragma once

void logNotYet(const char* name);

#define NOT_YET() logNotYet(__func__)
