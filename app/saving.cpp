#include "app/saving.h"

#include "app/document_file.h"
#include "platform/files/archive.h"
#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "platform/messages.h"
#include "platform/widgets/dialogs.h"

bool TryWithFile(const std::string& path, const std::function<void()>& work)
{
    try {
        work();
        return true;
    } catch (const ArchiveError& failure) { // it speaks of "the file"
        ShowMessage(path + ": " + failure.what());
    } catch (const FileError& failure) {
        ShowMessage(failure.what());
    }
    return false;
}

bool MayDiscard(Window& window, const std::string& name, const std::function<bool()>& save)
{
    enum { kSave, kDiscard };
    const int answer =
        Ask(&window, {.text = "Save the changes to " + name + "?", .answers = {"Save", "Discard", "Cancel"}});
    return answer == kDiscard || (answer == kSave && save());
}

Replacing MayReplace(Window& window, const DocumentFile& file, const std::string& otherwise)
{
    if (!file.HasChanged())
        return Replacing::Yes;
    return Replacing{Ask(&window, {.text = "Another window or program has written " + GetPathFileName(file.path) +
                                           " since it was opened here. Replace it?",
                                   .answers = {otherwise, "Replace", "Cancel"},
                                   .icon = Question::Warning})};
}
