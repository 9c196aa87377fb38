# Velomander is a 32-bit program because the code that it generates is. The compiler is the machine's own.

# Floats round as SSE rounds them, at every step; integers wrap; lanes are read as floats and as bits alike.
set(CMAKE_CXX_FLAGS_INIT "-m32 -msse2 -mfpmath=sse -ffp-contract=off -fwrapv -fno-strict-aliasing")
set(CMAKE_ASM_FLAGS_INIT "-m32")

set(CMAKE_LIBRARY_ARCHITECTURE i386-linux-gnu)
set(ENV{PKG_CONFIG_LIBDIR} /usr/lib/i386-linux-gnu/pkgconfig:/usr/share/pkgconfig)
