#include "app/saving.h"

#include "platform/files/archive.h"
#include "platform/files/files.h"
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
