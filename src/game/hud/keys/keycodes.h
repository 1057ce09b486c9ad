// The two numberings of keys: the code that the input poll gives, and the key's place (scan code).
#pragma once

int keyCodeToScan(int code);   // or -1
int keyScanToAscii(int scan);  // or 0
constexpr int keyUpperCase(int code) {
    return code >= 'a' && code <= 'z' ? code - 'a' + 'A' : code;
}

void keyTablesBuild();  // for the present layout
void keyTablesFree();
