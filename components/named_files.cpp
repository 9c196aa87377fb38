#include "components/named_files.h"

#include "model/inst.h"
#include "model/synth.h"
#include "platform/files/files.h"
#include "platform/files/parse_path.h"
#include "platform/messages.h"

std::string PullPath(CInstInput& input)
{
    CSynth& synth = input.GetOwner().GetSynth();
    return ResolvePath(input.GetString(synth.NewTriggerId()), synth.GetSchematicFolder());
}

std::optional<std::string> TryToRead(const std::string& path)
{
    try {
        return std::string(AsText(ReadFile(path)));
    } catch (const FileError&) {
        return {};
    }
}

bool TryToWrite(const std::string& path, ByteSpan bytes)
{
    if (!CanWriteFile(path))
        return false;
    try {
        WriteFile(path, bytes);
        return true;
    } catch (const FileError& failure) {
        ShowMessage(failure.what());
        return false;
    }
}
