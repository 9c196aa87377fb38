#include <cstdio>

int main()
{
    std::puts("Velomander " VELOMANDER_VERSION);
}
