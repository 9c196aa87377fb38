// What the sanitizers find in libraries that aren't ours. This is linked into every program that is built with one.

extern "C" const char* __lsan_default_suppressions()
{
    return "leak:libdbus-1\n"
           "leak:libfontconfig\n"
           "leak:QGenericUnixServices\n"
           "leak:amsynth_vst.so\n"
           "leak:lsp-plugins\n";
}

#ifdef __SANITIZE_ADDRESS__
/// A library that has gone has no name to be known by.
extern "C" int dlclose(void*)
{
    return 0;
}
#endif

extern "C" const char* __lsan_default_options()
{
    return "print_suppressions=0";
}

/// JACK orders its port buffers by means that the sanitizer doesn't see.
extern "C" const char* __tsan_default_suppressions()
{
    return "race:JackPeer::Process\n";
}
