// Libraries stay loaded in checked programs: what the display's driver leaves behind is then known
// by its name (tests/play/leaks.txt), and what the game leaves behind is not hidden among it.
extern "C" int dlclose(void*) { return 0; }
