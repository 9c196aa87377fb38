#include "platform/midi/note_names.h"

#include "platform/text/text.h"

int NoteOfName(std::string_view text)
{
    const std::string_view name = Trim(text).substr(0, 3);
    if (name.size() < 2)
        return 0;
    constexpr std::string_view kOctave = "CCDDEFFGGAAB";
    const size_t letter = kOctave.find(ToUpper(name).front());
    int note = (letter == kOctave.npos ? 0 : letter) + (name[1] == '#') - (name[1] == 'b');
    for (const char octave : name.substr(1))
        if (octave >= '0' && octave <= '8')
            note += 12 * (octave - '0' + 1);
    return note;
}
