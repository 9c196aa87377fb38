/*
 * Plays a module file through the offline player and writes the sound as a WAV file. The options
 * fill a setup, to which a WAV file may be fed as input and a MIDI file as notes. All words are
 * checked before the module is opened, so a mistake in them shows without loading it.
 */
#include "command.h"

#include "components/factory.h"
#include "engine/offline/offline_player.h"
#include "model/file/module_file.h"
#include "platform/files/files.h"
#include "platform/text/numbers.h"

#include <map>

namespace {

int WholeOption(Arguments& arguments, const std::string& name, int otherwise)
{
    const std::optional<std::string> word = arguments.Option(name);
    if (word && !ParseInt(*word))
        throw UsageError(name + " takes a whole number");
    // The word was checked above, so the number is there; without the option the caller's value
    // stays.
    return word ? *ParseInt(*word) : otherwise;
}

SampleType FormatOption(Arguments& arguments)
{
    const std::map<std::string, SampleType> formats = {{"int16", SampleType::Int16LSB},
                                                       {"int24", SampleType::Int24LSB},
                                                       {"int32", SampleType::Int32LSB},
                                                       {"float", SampleType::Float32LSB}};
    const std::string name = arguments.Option("--format").value_or("int16");
    // Checked first, so that an unknown name gives a usage error and not the map's own exception.
    if (!formats.contains(name))
        throw UsageError("There is no format " + name);
    return formats.at(name);
}

void Run(Arguments& arguments)
{
    OfflineSetup setup;
    if (const std::optional<std::string> input = arguments.Option("--input")) {
        setup.input = ParseWaveFile(ReadFile(*input));
        // Comes before --rate is read, which makes the input's rate the default: a 48000 Hz file
        // plays at 48000 unless --rate says otherwise.
        setup.sampleRate = setup.input.sampleRate;
    }
    setup.sampleRate = WholeOption(arguments, "--rate", setup.sampleRate);
    setup.bufferFrames = WholeOption(arguments, "--buffer", setup.bufferFrames);
    setup.outputs = WholeOption(arguments, "--channels", setup.outputs);
    setup.type = FormatOption(arguments);
    const std::optional<std::string> midiPath = arguments.Option("--midi");
    // Without a MIDI file the player gets an empty list.
    const std::vector<TimedMidi> midi = midiPath ? ParseMidiFile(ReadFile(*midiPath)) : std::vector<TimedMidi>{};
    const std::optional<double> seconds = arguments.NumberOption("--seconds");
    const std::string output = arguments.RequiredOption("-o");
    const std::string path = arguments.Operand();
    arguments.End();
    // Something has to set the length: --seconds, the MIDI file or the input. An input with 0
    // channels means that none was given.
    if (!seconds && !midiPath && setup.input.channels == 0)
        throw UsageError("--seconds is missing");

    const LoadedModule module = OpenModuleFile(path, GetComponentFactory());
    OfflinePlayer player(*module.synth, setup);
    // A given --seconds wins even if it is shorter than the input or the notes; the fallback is
    // worked out either way, as value_or takes a finished value.
    WriteFile(output, MakeWaveFile(player.Play(seconds.value_or(SecondsToHearAll(setup.input, midi)), midi)));
}

const Command command("render",
                      "FILE.vlm [--seconds N] [--midi FILE.mid] [--input FILE.wav] [--rate R] [--buffer FRAMES] "
                      "[--channels N] [--format int16|int24|int32|float] -o OUT.wav",
                      "plays a schematic into a WAV file; without --seconds, until 2 s after what it is fed", Run);

} // namespace
