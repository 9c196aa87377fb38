#include "platform/audio/client_name.h"

#include "platform/text/encoding.h"
#include "platform/text/text.h"

namespace {

/// JACK takes 63 bytes, of which some are for " MIDI" and a number.
constexpr size_t kLongestName = 50;

std::string clientName = "Velomander";

} // namespace

const std::string& GetClientName()
{
    return clientName;
}

void SetClientName(std::string_view title)
{
    const std::string name = ReplaceAll(ToUtf8(title), ":", " "); // behind which the name of a port begins
    clientName = CutBetweenCharacters(name, kLongestName);
}
