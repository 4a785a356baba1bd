// What a library still holds when it is closed, as graphics drivers do, would count as lost. Under the address
// sanitizer they stay open, so that whatever it reports is the game's own.

#if __has_feature(address_sanitizer)
extern "C" int dlclose(void*) { return 0; }
#endif
