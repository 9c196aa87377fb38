#include "reader.h"

#include <filesystem>
#include <fstream>

std::string PutInFile(const std::string& name, ByteSpan bytes)
{
    std::filesystem::remove(name); // a file that is cut short would first be written to the disk
    std::ofstream(name, std::ios::binary) << AsText(bytes);
    return std::filesystem::absolute(name);
}

void Fire(const LinkEnd& input)
{
    input.owner->L2R_Trigger(input.owner->NewTriggerId(), input.Input().GetIndex());
}
