// The two numberings of keys: the code that the input poll gives, and the key's place (scan code).
#pragma once

int keyCodeToScan(int code);   // or -1
int keyScanToAscii(int scan);  // or 0

void keyTablesBuild();  // for the present layout
void keyTablesFree();
