#include "components/io/system/programs.h"

#include "model/synth.h"
#include "platform/files/files.h"
#include "platform/files/parse_path.h"
#include "platform/files/paths.h"
#include "platform/system/programs.h"

namespace {

/// A bare name is looked for where the system keeps its programs.
std::string ProgramOf(const std::string& word, const CSynth& synth)
{
    const bool isBareName = CParsePath(word).GetFolder().empty();
    return isBareName ? word : NativePath(ResolvePath(word, synth.GetSchematicFolder()));
}

} // namespace

void CInstShellExecute::L2R_Trigger(int, int in)
{
    if (in != kRun)
        return;
    const std::string path = In(kPath).GetString(NewTriggerId());
    const std::string arguments = In(kArguments).GetString(NewTriggerId());

    // A path with blanks needs no quotes. One that names no file is the beginning of the command line.
    const bool isOneWord = !path.starts_with('"') && FileExists(ProgramOf(path, GetSynth()));
    StringArray words = SplitCommandLine(isOneWord ? arguments : path + ' ' + arguments);
    if (isOneWord)
        words.insert(words.begin(), path);
    if (!words.empty()) {
        words.front() = ProgramOf(words.front(), GetSynth());
        RunProgram(words);
    }
    Out(0).SendTrigger(NewTriggerId());
}

void CInstWebURL::L2R_Trigger(int id, int in)
{
    const std::string url = in == kOpen ? In(kUrl).GetString(id) : "";
    if (url.empty())
        return;
    const std::string file = NativePath(ResolvePath(url, GetSynth().GetSchematicFolder()));
    OpenWithDesktop(FileExists(file) || FolderExists(file) ? file : url);
}
