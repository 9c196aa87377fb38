#include "catalogue/help_texts.h"

#include "catalogue/kind_table.h"

#include <algorithm>

namespace {

using In = HelpTexts::PinTexts;
using Out = HelpTexts::PinTexts;

// clang-format off
constexpr const char* kInputPort = "Place inside a module to give the it an input connector";
constexpr const char* kOutputPort = "Place inside a module to give the it an output connector";
constexpr const char* kSampleAndHold =
    "When a trigger is received, this component takes a sample from the first input and holds it until the next "
    "trigger is received";
constexpr const char* kSwitch = "Outputs data from the input which most recently changed";
constexpr const char* kSelect =
    "Selects data from one of the first two inputs based on the value of the boolean input.\n"
    "Use this to flick between two values based on whether a particular condition is true or false";
constexpr const char* kFrequency = "Freq in range 0-1 with 1 being half sampling rate";
constexpr const char* kPhase = "Phase in range 0-1, with 1 being 2*pi";
constexpr const char* kHardSync = "Hard sync on transition from false to true";
constexpr const char* kSignal = "Signal in the range -1 to 1";
constexpr const char* kCursor = "Cursor (0=show,1=hide and hold, 2=hide only)";
constexpr const char* kOutlinePen = "Pen defining outline colour, thickness and style";

/// In the order of kinds.def.
constexpr HelpTexts kHelpTexts[] = {
    // ---- Modules ----------------------------------------------------------------------------------------------------

    // Modules and their ports
    {Kind::Module,
     "Empty module component. Use this to section off parts of your schematic into reusable blocks or to create a "
     "VST/VSTi"},
    {Kind::ModuleInput, kInputPort},
    {Kind::ModuleOutput, kOutputPort},

    // Ports of one fixed type
    {Kind::StringInPort, kInputPort},
    {Kind::StringOutPort, kOutputPort},
    {Kind::FloatInPort, kInputPort},
    {Kind::FloatOutPort, kOutputPort},
    {Kind::IntInPort, kInputPort},
    {Kind::IntOutPort, kOutputPort},
    {Kind::TriggerInPort, kInputPort},
    {Kind::TriggerOutPort, kOutputPort},
    {Kind::MidiInPort, kInputPort},
    {Kind::MidiOutPort, kOutputPort},
    {Kind::PolyInPort, kInputPort},
    {Kind::PolyOutPort, kOutputPort},
    {Kind::MonoInPort, kInputPort},
    {Kind::MonoOutPort, kOutputPort},
    {Kind::ViewInPort, kInputPort},
    {Kind::ViewOutPort, kOutputPort},
    {Kind::AreaInPort, kInputPort},
    {Kind::AreaOutPort, kOutputPort},
    {Kind::ColourInPort, kInputPort},
    {Kind::ColourOutPort, kOutputPort},
    {Kind::BitmapInPort, kInputPort},
    {Kind::BitmapOutPort, kOutputPort},
    {Kind::PointerInPort, kInputPort},
    {Kind::PointerOutPort, kOutputPort},
    {Kind::BusInPort, kInputPort},
    {Kind::BusOutPort, kOutputPort},

    // Links without wires
    {Kind::WirelessOutput,
     "Wireless link output connector. This automatically creates a wireless link between itself and matching wirelss "
     "inputs below it in the module hierarchy"},
    {Kind::WirelessInput,
     "Wireless link input connector. This automatically creates a wireless link between itself and matching wirelss "
     "outputs above it in the module hierarchy"},
    {Kind::ModuleWirelessOutput,
     "Makes the parent module into a wireless transmitter. This automatically creates a wireless link between the "
     "parent module and matching wirelss inputs below the parent module it in the module hierarchy"},
    {Kind::ToParentGui,
     "Attach this to the View Input input of a Module GUI component if you want to automatically link to the next "
     "Module GUI above it in the schematic hierarchy without having to create any links.\n"
     "This can be useful when you have many modules that make up your synth and you want to avoid cluttering your "
     "schematic by linking the front panel MGUI to every module."},
    {Kind::ToChildGuis,
     "The Module GUI component will automatically link to child Module GUIs if these are attached to a From Parent "
     "MGUI component. The To Child MGUIs mponent is provided to allow you to control when those links are "
     "establised.\n"
     "This is an advanced component and is not usually needed"},

    // ---- Audio and MIDI devices -------------------------------------------------------------------------------------

    // Sound cards and MIDI ports
    {Kind::AsioIn, "Allows you to use input data from any ASIO device connected to your PC"},
    {Kind::AsioOut, "Allows you to send mono data to an output on an ASIO device connected to your PC",
     In{}, Out{"Code"}},
    {Kind::DirectSoundOut,
     "Allows you to send mono data to an output on a DirectSound device connected to your PC.\n"
     "Click to select the device you want to use",
     In{}, Out{"Code"}},
    {Kind::MidiIn,
     "Allows you to select and use input from an external MIDI device. You can also use the keyboard on your PC"},
    {Kind::MidiOut, "Allows you to send MIDI data to an external MIDI device", In{"MIDI Data"}},

    // The host's channels
    {Kind::HostAudioInput, "Receives audio from Dorvane Studio for applying effects", In{}, Out{"Left", "Right"}},
    {Kind::HostAudioOutput, "Sends processed or generated audio back to Dorvane Studio"},
    {Kind::HostVoices, "Voice events received from Dorvane Studio",
     In{"", "Maximum number of voices", "Hold stolen notes for returning later", "Retrigger when stealing a voice",
        "Retrigger when returning a stolen voice", "Use a new voice when triggering a note that is already playing"},
     Out{"Voices"}},
    {Kind::VstInput, "receives a mono signal from the host when Velomander is running as a VST plugin"},
    {Kind::ExternalMonoOut, "Sends a mono signal to the host when Velomander is running as a VST plugin"},
    {Kind::ExternalLeftOut, "Sends a mono signal to your soundcard's left audio channel"},
    {Kind::ExternalRightOut, "Sends a mono signal to your soundcard's right audio channel"},
    {Kind::ExternalMidiIn,
     "Gets MIDI messages from an external MIDI controller. At the moment external MIDI input is only taken from your "
     "PC keyboard"},
    {Kind::ExternalMidiOut, "Sends midi messages to the host when running as a plugin"},

    // Voices
    {Kind::MidiToPoly, "Converts MIDI notes to multi-channel frequency and pitch data",
     In{}, Out{"Frequency", "Pitch", "Vel", "Gate"}},
    {Kind::MidiToVoices, "Pairs with the Voices to Poly primitive to provide voice managed data",
     In{"", "Maximum number of voices", "Hold stolen notes for returning later", "Retrigger when stealing a voice",
        "Retrigger when returning a stolen voice", "Use a new voice when triggering a note that is already playing"},
     Out{"Voices"}},
    {Kind::MidiToMultiVoice,
     "Allows you to define overlapping key or velocity layers and so create potentially multiple voices per MIDI note",
     In{"", "Maximum number of voices", "Hold stolen notes for returning later", "Retrigger when stealing a voice",
        "Retrigger when returning a stolen voice", "Lower key for each layer", "Higher key for each layer",
        "Lower velocity for each layer", "Higher velocity for each layer"},
     Out{"Voices"}},
    {Kind::VoiceFilterLayer,
     "Filters out voices that match one of the specified key/velocity layers and tags them with a user defined tag "
     "or the layer index. This tag is then available from the Voices To Poly component for use in a poly section",
     In{"", "Lower key for each layer", "Higher key for each layer", "Lower velocity for each layer",
        "Higher velocity for each layer", "Tag value for each layer (defaults to layer index)"}},
    {Kind::VoicesToPoly,
     "Combines with the MIDI to Voices component to generate voice managed Poly signals used to control a polyphonic "
     "synth",
     In{}, Out{"Freq", "Pitch", "Vel", "Gate", "Trigger Counter", "Voice Tag", "Pan"}},
    {Kind::PolyToMono, "Converts a collection of multi-channel signals into one single channel signal"},
    {Kind::FirstChannelPolyToMono,
     "Takes the only the first channel in a set of multi-channel signals and converts it to one single channel "
     "signal. This allows you to look at only the first note you're playing."},

    // ---- Code -------------------------------------------------------------------------------------------------------

    // Code editors
    {Kind::Code,
     "Allows you to create a component using our high-level programming language\n"
     "Inputs and outputs can be created and code can be written to process input data and send it to the outputs"},
    {Kind::Assembler,
     "Allows you to create a component using x86 compatible assembly language.\n"
     "Inputs and outputs can be created and code can be written to process input data and send it to the outputs\n"
     "WARNING: incorrect assembler code can cause the application to crash"},

    // ---- Streams ----------------------------------------------------------------------------------------------------

    // Stream arithmetic
    {Kind::StreamAdd, "Adds two signals together"},
    {Kind::StreamSubtract, "Subtracts one signal from another"},
    {Kind::StreamMultiply, "Multiplies two signals together"},
    {Kind::StreamDivide, "Divides one signal by another"},
    {Kind::StreamMin, "Calculates the minimum of two signals"},
    {Kind::StreamMax, "Calculates the maximum of two signals"},
    {Kind::PolyIntAdd, "Adds two integer signals together"},
    {Kind::PitchToFreq, "Converts from pitch to frequency", In{"Pitch"}, Out{"Frequency"}},

    // Stream comparisons
    {Kind::StreamLess, "Calculates whether one signal is less than another in value"},
    {Kind::StreamLessOrEqual, "Calculates one signal is less than or equal to another signal in value"},
    {Kind::StreamGreater, "Calculates whether one signal is less than another in value"},
    {Kind::StreamGreaterOrEqual, "Calculates whether one signal is greater than or equal to another signal in value"},

    // The same for mono streams only
    {Kind::MonoAdd, "Adds two signals together"},
    {Kind::MonoSubtract, "Subtracts one signal from another"},
    {Kind::MonoMultiply, "Multiplies two signals together"},
    {Kind::MonoDivide, "Divides one signal by another"},
    {Kind::MonoMin, "Calculates the minimum of two signals"},
    {Kind::MonoMax, "Calculates the maximum of two signals"},
    {Kind::MonoLess, "Calculates whether one signal is less than another in value"},
    {Kind::MonoLessOrEqual, "Calculates one signal is less than or equal to another signal in value"},
    {Kind::MonoGreater, "Calculates whether one signal is less than another in value"},
    {Kind::MonoGreaterOrEqual, "Calculates whether one signal is greater than or equal to another signal in value"},

    // Double-precision streams
    {Kind::StreamToDouble, "Converts a stream to a double precision stream"},
    {Kind::DoubleToStream, "Converts a double precision stream to a stream"},
    {Kind::DoubleStreamAdd, "Adds two double precisions signals together"},
    {Kind::DoubleStreamSubtract, "Subtracts one double precision signal from another"},
    {Kind::DoubleStreamMultiply, "Multiplies two double precisions signals together"},
    {Kind::DoubleRoundNearest, "Converts double precision stream values to the nearest integer value"},
    {Kind::DoubleCounter, "High Precision Counter"},

    // Stream conversions
    {Kind::IntToPolyInt, "Converts an integer to a poly int signal"},
    {Kind::PolyToPolyInt, "Converts a poly signal to a poly int signal by rounding each sample from a float to an int"},
    {Kind::PolyIntToPoly, "Converts a poly int signal to a poly signal by changing each sample from an int to a float"},
    {Kind::Pack,
     "Packs 4 mono streams into one Mono4 which can then be connected to other stream components to process 4 "
     "channels at the same time.\n"
     "This component is used to enhance performance in the mono section by taking advantage of SSE"},
    {Kind::Unpack, "Unpacks 4 mono channels that were previously packed into a Mono4 using the Pack component"},
    {Kind::Downsample, "Use when down-sampling from an oversampled section of the schematic"},

    // Oscillators
    {Kind::Sine, "Basic Sine wave oscillator", In{kFrequency, kPhase, kHardSync}, Out{kSignal}},
    {Kind::Ramp, "Non-bandlimited ramp wave running between zero and one",
     In{kFrequency, kHardSync},
     Out{"Signal in the range 0 to 1"}},
    {Kind::Sawtooth, "Generates a bandlimited Sawtooth wave using a 256*2K sample wave table and linear interpolation",
     In{kFrequency, kPhase, kHardSync},
     Out{kSignal}},
    {Kind::SawtoothHb, "Same as the Sawtooth but only using harmonics up to half of the available bandwidth",
     In{kFrequency, kPhase, kHardSync},
     Out{kSignal}},
    {Kind::SawtoothDb,
     "Same as the Sawtooth but uses harmonics up to double the available bandwidth.\n"
     "This is provided primarily for learning purposes.",
     In{kFrequency, kPhase, kHardSync},
     Out{kSignal}},
    {Kind::Triangle, "Generates a bandlimited Triangle wave using a 256*2K sample wave table and linear interpolation",
     In{kFrequency, kPhase, kHardSync},
     Out{kSignal}},
    {Kind::Impulse, "Generates an impulse signal. This has a value of one as the first sample and zero for all others"},
    {Kind::SineLfo, "Low frequency Sine wave oscillator"},
    {Kind::MonoCounter, "Counter running at sample rate"},

    // Envelopes
    {Kind::Adsr,
     "Attack, Decay, Sustain and Release. The classic envelope generator using linear segments.\n"
     "This version is triggered automatically by the software when new notes play",
     In{"Attack duration (samples)", "Decay duration (samples)", "Sustain level (0-1)", "Release duration (samples)",
        "Hold the sound until after release"},
     Out{"", "Stage (1=A,2=D,3=S,4=R)"}},
    {Kind::Adsr4,
     "Attack, Decay, Sustain and Release. The classic envelope generator using linear segments\n"
     "This component is the same as the ADSR (manual) but it runs only on every 4th sample. Use this if you need "
     "efficiency over sample precisce accuracy ",
     In{"Attack duration (samples)", "Decay duration (samples)", "Sustain level (0-1)", "Release duration (samples)",
        "Hold the sound until after release"},
     Out{"", "Stage (1=A,2=D,3=S,4=R)"}},
    {Kind::AdsrManual,
     "Attack, Decay, Sustain and Release. The classic envelope generator using linear segments.\n"
     "This version uses a Gate so you can manually control when the ADSR is active and a Trigger input to determine "
     "when to re-attack",
     In{"Attack duration (samples)", "Decay duration (samples)", "Sustain level (0-1)", "Release duration (samples)",
        "Hold the sound until after release", "Controls the on/off state of the ADSR, automatic if not used (opt)",
        "Triggers the attack phase on transition to true (opt)"},
     Out{"", "Stage (1=A,2=D,3=S,4=R)"}},
    {Kind::EnvelopeControl,
     "An envelope triggered automatically by the software when new notes play\n"
     "Use this component to create your own custom envelopes",
     In{"Ends the envelope and stops holding the sound (opt)", "Hold the sound until after release (opt)"},
     Out{"Stage (1=On,3=Execute,4=Release)", "Fast release needed to kill voice"}},

    // Filters
    {Kind::BiquadFilter, "A low pass biquad IIR filter using 2 poles, 2 zeros and 12dB per octave",
     In{"", "Cutoff frequency (0-1)", "Resonance"}},
    {Kind::MonoBiquadFilter, "A low pass biquad IIR filter using 2 poles, 2 zeros and 12dB per octave"},
    {Kind::BiquadFilterCoeff,
     "A coefficient controlled biquad filter using 2 poles, 2 zeros and 12dB per octave. The coefficients for this "
     "filter are taken as inputs"},
    {Kind::FilterCoefficients,
     "Calculates the coefficients used for a biquad IIR filter using 2 poles, 2 zeros and 12dB per octave",
     In{"Cutoff frequency (0-1)", "Resonance"},
     Out{"a0", "a1", "a2", "b0", "b1"}},

    // Delays and smoothing
    {Kind::DelayByOneSample, "Delays a signal by one single sample"},
    {Kind::Delay, "Delays a mono signal by a specified number of samples", In{"", "Sample Delay"}},
    {Kind::StreamDelay, "Delays a stream by a specified number of samples."},
    {Kind::Glide,
     "Smoothes transitions between values.\n"
     "You can set the transition time in samples",
     In{"", "Glide length in samples"},
     Out{"Out"}},
    {Kind::Dezipper,
     "Removes zipper noise by smoothing transitions between float values.\n"
     "You can set the transition time in millisecs or leave blank for default or 40ms",
     In{"", "Smoothing duration in millisecs"},
     Out{"Out"}},
    {Kind::OldDezipper, "", In{"", "Smoothing duration in millisecs"}, Out{"Out"}},

    // Looking into streams
    {Kind::MonoToFloat, "Allows you to take an instant sample of data from a Mono stream",
     In{"Source mono stream", "Take a sample"},
     Out{"Sampled float value"}},
    {Kind::MonoToGraph, "Takes a snapshot of samples from a mono signal. Use this to look at a signal on a display",
     In{"Source mono stream", "Number of samples to take", "Get the array of samples"}},
    {Kind::OldMonoToGraph, "Creates a graph from a mono signal. Use this to look at a signal on a display"},
    {Kind::PolyToGraph, "Takes only the first 2048 samples from a poly signal and puts them in a float array",
     In{"", "Gets the first 2048 samples"},
     Out{"", "Array of sample data"}},
    {Kind::SignalAnalyser,
     "Allows you to analyse the signal that would be produced by a section of Poly components. You specify a number "
     "of samples and then the Recalc trigger tells the component when to start the calculation.\n"
     "The result is a graph of the samples and a graph of the number of cpu cycles used for each sample.\n"
     "The code used to process the signal is also an output",
     In{"Signal", "Number of Samples", "Recalculate Now"},
     Out{"Graph of Samples", "Code", "Clock Cycles"}},
    {Kind::ClockCycles, "Counts the number of clock cycles taken by a poly section of the schematic per voice",
     In{}, Out{"", "N cycles", "Done"}},

    // ---- Waves and memory -------------------------------------------------------------------------------------------

    // Memory
    {Kind::MemCreate,
     "Creates a memory buffer of a specified size.\n"
     "The size is specified in bytes so for storing floats the buffer must be size*4 bytes",
     In{"Size in bytes", "Creates the buffer", "Deletes the buffer", "Set to true if you want a stereo buffer"}},
    {Kind::MemToInteger, "Converts a Mem to Address and Size", In{}, Out{"Address", "N bytes"}},
    {Kind::MemGetAt, "Extracts a memory from an array of memories",
     In{"", "", "Gets the memory at specified index"},
     Out{"Mem at specified index", "Done"}},
    {Kind::MemArrayGetAt, "Gets a memory buffer from an array of memory buffers"},
    {Kind::MemToMemArray, "Splits a Memory buffer into several memory buffers of an equal specified size"},
    {Kind::MemToMipmap, "Splits a Memory buffer into several memory buffers of an equal specified size",
     In{"", "Size of each wavetable (samples)", "Maximum cutoff of pre-filter (Hz)", "Number of mipmaps per octave",
        "Number of stacked filters", "Temp"},
     Out{"Mipmaps", "Number of Mipmaps"}},
    {Kind::WaveArraySet, "Allows you to create a wave array by setting the wave at a particular index",
     In{"Number of waves in the array", "Sets the size to N", "Deletes wave at current index",
        "Index of current wave", "A wave to add to the array", "Copies the wave to the given index",
        "WARNING converts all waves to mono or stereo"},
     Out{"", "Number of samples per channel (per wave)", "Number of channels"}},
    {Kind::MemToFloatArrayMinMax,
     "Converts a buffer to arrays of floats by finding the min and max values over groups of samples. The size of "
     "each group of samples is defined by the Step input.\n"
     "If the Mem contains mono data then the left and right arrays will return the same data",
     In{"", "How many samples to average over"},
     Out{"Left Min", "Left Max", "Right Min", "Right Max", "N samples"}},
    {Kind::FloatArrayToMem, "Converts a float Array to a Mem which can be then read at sampling rate",
     In{"Float array to convert to mem"},
     Out{"Array as Mem"}},
    {Kind::IntArrayToMem, "Converts an Int Array to a Mem which can be then read at sampling rate",
     In{"Int array to convert to mem"},
     Out{"Array as Mem"}},
    {Kind::IntArrayToIntMem,
     "Converts an Int Array to a Mem (consisting of ints) which can be then read at sampling rate",
     In{"Int array to convert to mem"},
     Out{"Array as Mem (in int form)"}},
    {Kind::MemReadByte, "Reads a byte from memory", In{}, Out{"Out"}},

    // Reading and writing waves
    {Kind::WaveRead,
     "Reads samples from a wave and sends them to the left and right channels. If the supplied wave is mono the same "
     "sample is sent to each channel.",
     In{"", "Sample index"},
     Out{"Left", "Right"}},
    {Kind::WaveReadHop,
     "Similar to the Wave Read in that this reads samples from a wave and sends them to the left and right channels. "
     "However, for efficiency you may apply a hop to the lookup.\n"
     "The hop is specified as a power of 2. 0=no hop, 1=lookup every 2 samples, 2=lookup every 4 and so on.\n"
     "As with the Wave Read, if the supplied wave is mono the same sample is sent to each channel.",
     In{"", "Sample index", "Hop as power of 2, range 0-12"},
     Out{"Left", "Right"}},
    {Kind::WaveReadInt, "Reads data from a mem in int size chunks (32 bit)",
     In{"", "Sample index"},
     Out{"Value at Index"}},
    {Kind::WaveReadByte, "Reads data from a mem in byte (8 bit) size chunks", In{"", "Sample index"}, Out{"Left"}},
    {Kind::WaveReadNibbles,
     "Reads data from a mem in byte (8 bit) size chunks and outpust this byte as two 4bit nibbles",
     In{"", "Sample index"},
     Out{"Left", "Right"}},
    {Kind::WaveArrayRead,
     "Reads samples from a wave array. You can specify the index of the wave as well as the sample index within that "
     "wave.",
     In{"", "Index of required wave", "Sample index"},
     Out{"Left", "Right"}},
    {Kind::WaveArrayMonoRead, "Reads samples from an array of mono waves."},
    {Kind::OldWaveReadStereo, "Reads two samples for left and right channels from a stereo wave file",
     In{}, Out{"Left", "Right"}},
    {Kind::OldWaveReadMono, "Reads one sample from a mono wave file"},
    {Kind::WaveWriteStereo, "Writes stereo data to memory in a specified location", In{}, Out{"Left", "Right"}},
    {Kind::WaveWriteMono, "Writes mono data to memory in a specified location", In{}, Out{"Out"}},
    {Kind::WaveWriteByte, "Writes a float value as a byte (8 bit) value to memory in a specified location",
     In{}, Out{"Out"}},
    {Kind::FloatArrayToPoly,
     "Creates a poly signal which consists of values extracted from a float array. The values are extracted using a "
     "poly int signal as an index",
     In{"", "Index of value"},
     Out{"Value at index"}},

    // Wave tables
    {Kind::WaveTable,
     "Creates a bandlimited wavetable from an array of points defining the shape of the wave.\n"
     "The array of points must be a power of 2 in size, if not the table is padded with zeros to the next acceptable "
     "level",
     In{"Array of samples defining the wave", "Calculates the wave table",
        "Preserve the DC instead of making it zero"},
     Out{"The calculated wave table", "Trigger sent when done"}},
    {Kind::OldWaveTable,
     "Creates a bandlimited wavetable from an array of points defining the shape of the wave.\n"
     "The array of points must be a power of 2 in size, if not the table is padded with zeros to the next acceptable "
     "level",
     In{"Array of 256 samples defining the wave", "Calculates the wave table"},
     Out{"The calculated wave table", "Trigger sent when done"}},
    {Kind::WaveTableRead, "Generates a bandlimited Custom wave using a wave table and linear interpolation",
     In{kFrequency, kPhase, "Wave table", kHardSync},
     Out{kSignal}},
    {Kind::WaveTableRead256, "Generates a bandlimited Custom wave using a wave table and linear interpolation",
     In{kFrequency, kPhase, "Wave table (256x256)", kHardSync},
     Out{kSignal}},

    // Wave files
    {Kind::WaveFile, "Loads and stores a wave file",
     In{"Path to wave file", "Loads the wave file", "Deletes the wave"},
     Out{"", "Samples per second", "Number of channels", "Number of samples per channels",
         "Status: 0=empty, 1=loading, 2=loaded, 3=badfile, 4=badformat"}},
    {Kind::WaveFileArray,
     "An array of wave files. Set the size of the array then load a wave into each of the slots.\n"
     "All waves in the array must have the same number of channels. You can specify mono or stereo as an input "
     "(default stereo). Files that are loaded which do not match the required number of channels will be converted.",
     In{"Number of waves in the array", "Sets the size to N", "Deletes wave at current index",
        "Index of current wave", "Path to a wave file", "Loads the file",
        "WARNING converts all waves to mono or stereo"},
     Out{"", "Samples per second (per wave)", "Number of samples per channel (per wave)", "Number of channels"}},
    {Kind::WavetableFile, "", In{}, Out{"", "Wave Size", "Wave Count"}},
    {Kind::SfzParser,
     "Parses an sfz sample definition file and extracts data for each region. The data is ouput as a collection of "
     "arrays with each index refering to a specific region",
     In{"", "Loads in and parses the given sfz file"},
     Out{"Result: 0=success, 1=badfile, 2=parsefail", "Loaded sfz data - see help for supported opcodes"}},
    {Kind::SaveWave, "Saves data from a mem to a .wav file",
     In{"", "Trigger to perform the save", "Full path to destination file",
        "Sample rate (samples per sec) eg. 44100", "True for mono, False for stereo"}},

    // ---- Front panels -----------------------------------------------------------------------------------------------

    // Panels and dialogs
    {Kind::ModuleGui, "Place one of these inside a module and connect GUI components to create a front panel",
     In{"View Input (opt)", "X-Position (opt)", "Y-Position (opt)", "Hide border (opt)", "Enable mouse moves (opt)"},
     Out{"", "View Width", "View Height"}},
    {Kind::ModulePropertiesGui,
     "Place one of these inside a module and connect GUI components to create a properties panel",
     In{"View Input (opt)", "X-Position (opt)", "Y-Position (opt)", "Enable mouse moves (opt)"},
     Out{"", "Propety View Width", "Propety View Height"}},
    {Kind::GuiObject, "", In{"", "Set Position and Area"}, Out{"", "x-position", "y-position"}},
    {Kind::TooltipHelp,
     "Allows you to add help text for your module. This appears as a tooltip when you hover over a component\n"
     "Start with the title then add \\n before writing the text. Use \\n subsequently to start a new paragraph",
     In{"Help Text and Title"}},
    {Kind::CustomDialog, "Used for creating a custom dialog box"},
    {Kind::HtmlDialog, "Displays a DHtml dialog using specified HTML"},
    {Kind::FileDialog,
     "Shows the standard file dialog. When a trigger is received the dialog is diplayed. File type filters can be "
     "provided but are optional\n"
     "The complete path for the selected file is sent to the first output. The other two outputs trigger depending "
     "on whether the OK or Cancel buttons are pressed",
     In{"Open Dialog Trigger", "File Filters", "Type: 0=Save, 1=Open", "Dialog Title", "Start Folder",
        "Default file name (inc extension)", "Default file extension"},
     Out{"Chosen File Path", "OK", "Cancel"}},
    {Kind::ColourDialog, "Allows you to open the standard Windows colour dialog for selecting a colour",
     In{"Open Dialog Trigger", "Alpha Blend", "Set Colour"},
     Out{"Chosen Colour", "OK", "Cancel"}},
    {Kind::MessageBox, "Displays a message box showing the supplied text",
     In{"Open message box", "Message text", "Dialog title", "Icon (0=none, 1=info, 2=question, 3=exclaim, 4=stop)",
        "Type (0=ok, 1=ok//cancel, 2=yes//no)"},
     Out{"Result, ok//yes=true, cancel//no=false"}},
    {Kind::FullScreen,
     "Allows you to toggle full screen mode on and off in an exported exe (this has no effect within VL or VST "
     "plugins)",
     In{"Toggle full screen mode"}},

    // Views and areas
    {Kind::ViewArea, "Returns the area of the input View", In{}, Out{"View Area"}},
    {Kind::ViewSize, "Returns the width and height of the input View", In{}, Out{"View Width", "View Height"}},
    {Kind::FloatToArea, "Creates an Area from an x, y, width and height"},
    {Kind::AreaToFloat, "Splits an Area into x, y, width and height", In{}, Out{"X", "Y", "Width", "Height"}},
    {Kind::AreaUnion, "Calculates the smallest rectangular area that encloses the two input rectangular areas"},
    {Kind::GridToPixel, "Converts from a Float in grid squares to a Float in pixels"},
    {Kind::GridToPixelArea, "Converts from an Area in grid squares to an Area in pixels"},
    {Kind::PixelToGrid, "Converts from a Float in pixels to a Float in grid squares"},
    {Kind::PixelToGridArea, "Converts from an Area in pixels to an Area in grid squares"},

    // Redrawing
    {Kind::Redraw, "Causes a complete redraw of a View",
     In{"", "Do the redraw", "Draws on demand instead of limiting to 100Hz when automating (opt)"}},
    {Kind::RedrawArea, "Causes a redraw of only a specific Area of a View",
     In{"", "Area to redraw", "Do the redraw", "Draws on demand instead of limiting to 100Hz when automating (opt)"}},
    {Kind::SuspendRedraws, "Returns True if redraws have been suspended",
     In{}, Out{"True if redraws are suspended by the software"}},
    {Kind::RedrawLimiter,
     "Limits triggers to the same as the redraw rate. Note that this also means that triggers will not be sent when "
     "redraws are disabled due to the window being hidden in an exported plugin or during preset changes"},

    // Drawing
    {Kind::Line,
     "Draws a straight line in a View. The line is defined by an area. To draw lines in some directions you may need "
     "to provide an area with a negative width or height",
     In{"", "Area defining the line", kOutlinePen}},
    {Kind::Rectangle, "Draws a rectangle", In{"", "Bounding area defining the ellipse", kOutlinePen}},
    {Kind::FilledRectangle, "Draws a filled rectangle", In{"", "Bounding area defining the ellipse", "Fill colour"}},
    {Kind::RoundRectangle, "Draws a rectangle with round edges",
     In{"", "Bounding area defining the ellipse", kOutlinePen, "Radius of circle that would give corner arc"}},
    {Kind::FilledRoundRectangle, "Draws a filled rectangle with round edges",
     In{"", "Bounding area defining the ellipse", "Fill colour", "Radius of circle that would give corner arc"}},
    {Kind::Ellipse, "Draws an ellipse", In{"", "Bounding area defining the ellipse", kOutlinePen}},
    {Kind::FilledEllipse, "Draws a filled ellipse", In{"", "Bounding area defining the ellipse", "Fill colour"}},
    {Kind::Arc, "Draws an arc onto a View", In{"", "", "", "Start Angle", "Sweep Angle"}},
    {Kind::Text, "Draws text on a View. Colour, typeface and other display properties can all be specified",
     In{"", "Area to draw text into", "Text colour", "The text to be drawn", "Font to use for the text",
        "Text formatting options"}},
    {Kind::LinearGradient, "Fills an area using a linear gradient transition between two colours",
     In{"", "Bounding area of shape to be filled", "Either rect or ellipse", "Start colour in the gradient",
        "End colour in the gradient", "Rotation in deg clockwise from horiz"}},
    {Kind::SunburstGradient,
     "Fills an area using a sunburst gradient. This creates a seamless transition through increasing concentric "
     "circles from a centre to an outer colour",
     In{"", "", "Either rect or ellipse", "Colour at centre", "Colour at boundary", "Centre x-coord (opt)",
        "Centre y-coord (opt)", "Horizontal focus scale (opt)", "vertical focus scale (opt)"}},
    {Kind::DrawCustom, "Custom drawing specified by a string"},

    // Drawing graphs
    {Kind::GraphLines, "Draws a graph through a set of points using straight lines.",
     In{"", "The graph data - a set of y values", "Area to draw into", "Pen for drawing the graph",
        "Centre vertically in view", "Log the x-axis", "Curved instead of straight lines",
        "0=LineOnly,1=SolidFill,2=GradientFill"}},
    {Kind::OldGraphLines, "Draws a graph through a set of points using straight lines."},
    {Kind::GraphDots, "Draws a graph using a dot for each point. Dot size and colour can both be specified"},
    {Kind::PointArrayLines,
     "Draws a line through an array of points.\n"
     "Points are assumed to be in the range 0-1 (or -1 to 1 if centred) with 0 (or -1) and 1 representing the edges "
     "of the supplied draw area",
     In{"", "Area to draw into", "The point data - a set of x and y values", "Pen for drawing the line",
        "Center the line vertically", "Curved instead of straight lines"}},

    // Changing how things are drawn
    {Kind::Translate, "Performs a translation transformation on any GUI components connected to it",
     In{"", "X Offset", "Y Offset"}},
    {Kind::Rotate, "Performs a rotate transformation on any GUI components connected to it",
     In{"", "Origin X", "Origin Y", "Rotation angle clockwise in degrees"}},
    {Kind::Scale,
     "Performs a scale transformation on any GUI components connected to it.\n"
     "You can use this to position graphical elements on a View"},
    {Kind::Clip, "Clips all drawing to a particular rectangular area",
     In{"", "Clipping Area", "0=intersect,1=union,2=complement,3=exclude,4=xor"}},
    {Kind::Smooth, "Switches graphics smoothing on or off", In{"", "Smoothing on"}},
    {Kind::DrawLoop,
     "Runs a loop between two float values causing a draw at the View output at each stage.\n"
     "Use this to draw several similar items in one go. For example, you can draw a list of strings using the "
     "current loop value as an input to change position",
     In{"", "Start Value", "Step Value", "End Value"},
     Out{"", "Current value"}},

    // Pens, fonts and colours
    {Kind::Pen,
     "Creates a Pen of a particular colour, thickness and style.\n"
     "Styles can be solid,dash,dot,dashdot and dashdotdot. If you don't provide a style a solid line will be assumed",
     In{"Colour", "Line Thickness", "(solid,dot,dash etc.)"},
     Out{"Pen"}},
    {Kind::Font,
     "Creates a Font. Typeface is the name of the font eg. \"Arial\".\n"
     "Styles can be any combination of bold,italic,underline,strike. If you don't provide a style a Normal style "
     "will be assumed",
     In{"Typeface", "Font Size", "(bold,italic etc.)", "Alternative typefaces"},
     Out{"Font"}},
    {Kind::SystemFonts, "Provides information about the fonts installed on the system",
     In{"Refreshes the font list"},
     Out{"Array of font names", "Delimited string of font names", "Number of fonts"}},
    {Kind::StringFormat,
     "Creates a StringFormat. This determines alignment options when drawing text.\n"
     "Style flags can be combinations of righttoleft,nowrap and vertical. If you don't provide any style flags then "
     "left to right horizontal text with wrapping is assumed.\n"
     "Alignment can be left,center or right for horizontal and top,center or bottom for vertical",
     In{"Style Flags (opt)", "Horizontal Alignment", "Vertical Alignment"},
     Out{"StringFormat"}},
    {Kind::Colour, "Defines a colour. Click on the colour swatch to change it", In{}, Out{"Colour"}},
    {Kind::IntToColour, "Specifies a colour by providing alpha (transparenecy level), red, green and blue components",
     In{"Alpha Transparency (0-255)", "Red (0-255)", "Green (0-255)", "Blue (0-255)"}},
    {Kind::ColourToInt, "Splits a colour into alpha (transparenecy level), red, green and blue components",
     In{}, Out{"Alpha Transparency (0-255)", "Red (0-255)", "Green (0-255)", "Blue (0-255)"}},
    {Kind::ColourMatrix, "Creates a Colour Matrix from a string of comma separated matrix entries",
     In{"String of comma separated matrix entries", "Parse the data and create the matrix"},
     Out{"", "success"}},
    {Kind::ColourMatrixSet, "Sets a single element of a colour matrix to a particular value",
     In{"", "Row of matrix element (0-4)", "Column of matrix element (0-4)", "Value to set the element to"},
     Out{"Modified matrix"}},

    // Bitmaps
    {Kind::Bitmap,
     "Stores a bitmap. Bitmaps can be loaded by supplying a path to the bitmap file on your hard disk.\n"
     "Once the bitmap has been loaded it is stored in the component and the reference to the original path is no "
     "longer needed",
     In{"Bitmap File Path", "Load Bitmap"},
     Out{"", "Width (pxl)", "Height (pxl)"}},
    {Kind::BitmapLoad, "Loads a bitmap specified by an input path",
     In{"Path to bitmap file", "Loads the file", "Deletes the internal bitmap if any"},
     Out{"", "Done"}},
    {Kind::BitmapSave,
     "Saves a Bitmap to a file given by a specified full file path. You can choose from 5 different bitmap encoder "
     "types",
     In{"", "Path to file to save to", "Saves it", "Encoder bmp|jpeg|gif|tiff|png"},
     Out{"Finished"}},
    {Kind::BitmapCreate, "Used for creating a custom bitmap with a specifed width and height",
     In{"Width (pxl)", "Height (pxl)", "Grid Step", "Creates the bitmap"},
     Out{"The created bitmap", "View for drawing to the bitmap", "Done"}},
    {Kind::BitmapSize, "Determines the size (width and height) of a bitmap",
     In{"Source Bitmap"},
     Out{"Width (pxl)", "Height (pxl)"}},
    {Kind::BitmapResize, "Resizes a Bitmap according to the specified scale factor",
     In{"", "Scale factor", "Do the resize"},
     Out{"Resized bitmap", "Done"}},
    {Kind::BitmapSampleAndHold, "Holds the state of an input bitmap when it receives a trigger",
     In{"", "Store the bitmap", "Encoder for saving none|bmp|jpeg|gif|tiff|png"},
     Out{"Stored bitmap", "Done"}},
    {Kind::DrawToBitmap, "Allows you to draw onto a bitmap.",
     In{"Bitmap to draw on", "Grid Step", "Performs the drawing operation"},
     Out{"Modified bitmap", "View for drawing to bitmap", "Done"}},
    {Kind::GetPixel, "Get colour of pixel at coordinates x,y",
     In{"", "x-coordinate (pixels)", "y-coordinate (pixels)", "Gets the colour at (x,y)"},
     Out{"Colour of pixel at (x,y)"}},
    {Kind::SetPixel, "Sets the colour of the pixel at coordinates x,y to the specified colour",
     In{"Bitmap to modify", "x-coordinate of pixel to be changed", "y-coordinate of pixel to be changed",
        "Colour to set the pixel to", "Sets the colour of the pixel"}},
    {Kind::BitmapToArgb, "", In{}, Out{"A", "R", "G", "B"}},
    {Kind::BitmapArrayFromFile, "Stores an array of bitmaps. Bitmaps are inserted by loading them from a file",
     In{"", "", "Loads bitmap to specified index", "Encoder for storing none|bmp|jpeg|gif|tiff|png",
        "Clears the array"},
     Out{"", "Load complete"}},
    {Kind::BitmapArrayFromBitmap, "Collection of bitmaps that can be set one by one by index",
     In{"", "", "Sets bitmap at specified index", "Encoder for storing none|bmp|jpeg|gif|tiff|png",
        "Clears the array"},
     Out{"", "Done"}},
    {Kind::BitmapGetAt, "Extracts a bitmap from an array of bitmaps",
     In{"", "Index of bitmap", "Get bitmap at specified index"},
     Out{"Bitmap at specified index", "Done"}},
    {Kind::BitmapDraw,
     "Draws a bitmap onto a View. The bitmap is drawn inside the destination Area provided. If this is a different "
     "size to the bitmap it will be resized to fit",
     In{"", "Destination Area", "Source Bitmap", "Alpha Transparency (0-255)"}},
    {Kind::BitmapDrawTransform,
     "Draws a bitmap onto a View and allows you to transform the result using a colour matrix. The bitmap is drawn "
     "inside the destination Area provided. If this is a different size to the bitmap it will be resized to fit",
     In{"", "Destination Area", "Source Bitmap", "Color Matrix"}},
    {Kind::BitmapArea,
     "Draws a portion of a bitmap onto a View. The bitmap is drawn inside the destination Area provided. If this is "
     "a different size to the source area, the bitmap will be resized to fit",
     In{"", "Bitmap", "Source Area (pxl)", "Destination Area", "Colour Matrix (opt)"}},

    // The mouse
    {Kind::MouseArea,
     "Makes an area of a View receive mouse messages. Use this to create hot-spots where you can click and interact",
     In{}, Out{"Mouse Messages"}},
    {Kind::MouseLeftDown, "Handles left mouse button down messages",
     In{}, Out{"Mouse X", "Mouse Y", "Trigger on Click"}},
    {Kind::MouseLeftUp, "Handles left mouse button up messages", In{}, Out{"Mouse X", "Mouse Y", "Trigger on Unclick"}},
    {Kind::MouseLeftDoubleClick, "Handles left mouse button double-click messages",
     In{}, Out{"Mouse X", "Mouse Y", "Event Trigger"}},
    {Kind::MouseRightDown, "Handles right mouse button down messages",
     In{}, Out{"Mouse X", "Mouse Y", "Trigger on Click"}},
    {Kind::MouseRightUp, "Handles right mouse button up messages", In{}, Out{"Mouse X", "Mouse Y", "Event Trigger"}},
    {Kind::MouseRightDoubleClick, "Handles right mouse button double-click messages",
     In{}, Out{"Mouse X", "Mouse Y", "Event Trigger"}},
    {Kind::MouseMove, "Outputs the mouse position when the pointer passes over a mouse area",
     In{}, Out{"Mouse X", "Mouse Y"}},
    {Kind::MouseOver,
     "Determines whether the mouse pointer is over a defined area. Use this to create hot-spots that trigger some "
     "event as the mouse enters or leaves them",
     In{}, Out{"Mouse is over"}},
    {Kind::MouseOverByMessages,
     "Determines whether the mouse pointer is over a defined area. Use this to create hot-spots that trigger some "
     "event as the mouse enters or leaves them",
     In{}, Out{"Mouse is over"}},
    {Kind::MouseDrag, "Outputs the mouse position when dragging (moving the mouse with the left-button down)",
     In{"Mouse Messages", kCursor},
     Out{"Mouse X", "Mouse Y", "Dragging", "Step"}},
    {Kind::MouseDragAbsolute, "", In{"Mouse Messages"}, Out{"Mouse X", "Mouse Y"}},
    {Kind::MouseCapture,
     "Allows you to have all mouse messages sent to a particular mouse area regardless of whether they occur within "
     "that area.\n"
     "You must ensure that match every start capture with a stop capture or the mouse may become locked",
     In{"Mouse Messages", "Start capturing", "Stop capturing"},
     Out{"Mouse Messages"}},
    {Kind::MouseMoveBlocker,
     "Blocks non-captured mouse move messages but lets all other gui messages through. These mouse messages are the "
     "ones that are sent when you move the mouse over a front panel"},
    {Kind::ShowCursor,
     "Shows or hides the mouse cursor. You can also hold the cursor position while it is hidden\n"
     "Use this with care",
     In{"Show the mouse cursor", "Hold the cursor position while hidden"}},
    {Kind::LeftMouseButton, "", In{}, Out{"Down"}},
    {Kind::RightMouseButton, "", In{}, Out{"Down"}},

    // Dragging a value
    {Kind::XDragAccumulate,
     "Manages the mapping between horizontal mouse dragging and a change of value between two limits.\n"
     "Use this to provide interaction that is only dependent on the X-coord motion of the mouse",
     In{"", "Minimum Value", "Maximum Value", "Change Per Grid Square", "Set Current Value", kCursor},
     Out{"Current Value", "Before Change", "After Change", "After Drag", "Dragging"}},
    {Kind::YDragAccumulate,
     "Manages the mapping between vertical mouse dragging and a change of value between two limits.\n"
     "Use this to provide interaction that is only dependent on the Y-coord motion of the mouse",
     In{"", "Minimum Value", "Maximum Value", "Change Per Grid Square", "Set Current Value", kCursor},
     Out{"Current Value", "Before Change", "After Change", "After Drag", "Dragging"}},
    {Kind::XyDragAccumulate,
     "Manages the mapping between mouse dragging and change of values between two pairs of limits.\n"
     "Use this to provide interaction that is dependent on the X and Y-coord motion of the mouse",
     In{"", "Minimum X Value", "Maximum X Value", "X Change Per Grid Square", "Set Current X Value",
        "Minimum Y Value", "Maximum Y Value", "Y Change Per Grid Square", "Set Current Y Value", kCursor},
     Out{"Current X Value", "Current Y Value", "Value Changed", "After Change", "After Drag", "Dragging"}},

    // The keyboard
    {Kind::KeyDown, "Handles key down events", In{}, Out{"Char", "RepCnt", "Flags"}},
    {Kind::KeyUp, "Handles key up events", In{}, Out{"Char", "RepCnt", "Flags"}},
    {Kind::IsKeyPressed, "Returns true if a particular key is currently pressed",
     In{"Key or virtual key code"},
     Out{"Pressed?"}},

    // Controls
    {Kind::EditControl, "Allows you to put an edit box on the front panel of a module",
     In{"", "Size of the control", "Note: only typeface is used", "Text Colour", "Background colour when editing",
        "Set Text", "Only send trigger on finish", "Forces the control to start editing without a mouse click"},
     Out{"", "Current Text", "Is Editing"}},
    {Kind::DropListControl, "Allows you to put a drop list control on the front panel of a module",
     In{"", "x coord. of top-left corner", "y coord. of top-left corner", "List of strings", "Open the drop list",
        "Set checked item (opt)", "'Scroll', 'AutoCol' or num items per col (opt)"},
     Out{"Selected String", "Selected Index", "Number of Options"}},
    {Kind::PopupListControl, "Allows you to put a popup list control on the front panel of a module",
     In{"", "Size of the control", "Note: only typeface is used", "Text Colour", "Background colour of popup",
        "List of option strings", "Maximum rows visible", "Set selected item"},
     Out{"", "Selected String", "Selected Index"}},

    // Displays on the schematic
    {Kind::WaveDisplay, "Displays a graph of an array of points", In{"", "Max"}},
    {Kind::FftDisplay, "Displays the FFT for an array of values"},
    {Kind::FftDisplayLogged, "Displays the logged FFT for a signal"},

    // ---- Values -----------------------------------------------------------------------------------------------------

    // Values typed into the schematic
    {Kind::Float, "Floating point data component"},
    {Kind::Int, "Integer data component"},
    {Kind::String, "Text string data component"},
    {Kind::Boolean,
     "Boolean data component taking values that are either True or False. Just click to switch between values"},
    {Kind::FloatVariable, "Floating point data component"},
    {Kind::IntVariable, "Integer data component"},
    {Kind::StringVariable, "Text string data component"},
    {Kind::TextBox,
     "Allows you to enter or view several lines of text at a time.\n"
     "Use this to provide inputs to buses or drop lists"},
    {Kind::IndexSelector,
     "Allows you to create a list of options for selecting an index. The index can then be used to drive switching "
     "elements or other parts of your schematic\n"
     "This component is property enabled and, when enabled, will appear on a property panel as a drop-list",
     In{"List of option strings", "Sorts in alphabetical order", "Sets the selection"},
     Out{"Index of selected", "Selected String"}},

    // Float arithmetic
    {Kind::FloatAdd, "Adds two floats together"},
    {Kind::FloatSubtract, "Subtracts one float from another"},
    {Kind::FloatMult, "Multiplies one float by another"},
    {Kind::FloatDivide, "Divides one float by another", In{"Numerator", "Denominator"}},
    {Kind::FloatMin, "Calculates the smallest of two floats"},
    {Kind::FloatMax, "Calculates the largest of two floats"},
    {Kind::FloatPower, "Calculates x to the power y", In{"Exponent", "Base Value"}},
    {Kind::FloatAbs, "Calculates the absolute value"},
    {Kind::FloatInverse, "Calculates the inverse sign of a float"},
    {Kind::FloatInvert, "Inverts a float by calculating 1 divided by that float"},
    {Kind::Log10, "Calculates the base-10 logarithm"},
    {Kind::PitchToFrequency, "Converts from pitch to frequency.", In{"Pitch"}, Out{"Frequency"}},
    {Kind::Slide,
     "Slides from one float value to the another at a particular rate.\n"
     "Use this for animation effects or to smooth transitions between floats.\n"
     "Note that this is only accurate for rates around 15ms or above",
     In{"Float Input", "Rate of transition in ms/step", "Step value", "Set current value (opt)"},
     Out{"Smoothed float transition"}},
    {Kind::RandomNumber,
     "Generates a pseudo-random integer in the range 0-32767. If seed is zero or ignored then the current system "
     "time is used as a seed",
     In{"Generates a new random number", "0=seed with time, 1=reset, >1=fixed seed (opt)"},
     Out{"Random number in range 0-32767"}},

    // Trigonometry
    {Kind::Sin, "Sine trigonometric function"},
    {Kind::Cos, "Cosine trigonometric function"},
    {Kind::Tan, "Tangent trigonometric function"},
    {Kind::SinInverse, "Inverse sine trigonometric function"},
    {Kind::CosInverse, "Inverse cosine trigonometric function"},
    {Kind::TanInverse, "Inverse tangent trigonometric function"},
    {Kind::Sinh, "Hyperbolic sine function"},
    {Kind::Cosh, "Hyperbolic cosine function"},
    {Kind::Tanh, "Hyperbolic tangent function"},
    {Kind::FloatTangent, "Tangent trigonometric function"},

    // Int arithmetic
    {Kind::IntAdd, "Adds two integers together"},
    {Kind::IntSubtract, "Subtracts one integer from another"},
    {Kind::IntMult, "Multiplies one integer by another"},
    {Kind::IntDivide, "Divides one integer by another"},
    {Kind::IntModulus, "Calculates the remainder of one integer divided by another"},
    {Kind::IntMin, "Calculates the smallest of two ints"},
    {Kind::IntMax, "Calculates the largest of two ints"},
    {Kind::IntAbs, "Calculates the absolute value"},
    {Kind::IntInverse, "Calculates the inverse sign of an int"},
    {Kind::IntAnd, "Calculates the logical AND of two integer values"},
    {Kind::IntShiftLeft, "Shifts the bits in the first input to the left by the number in the second input"},
    {Kind::IntShiftRight, "Shifts the bits in the first input to the right by the number in the second input"},

    // Arithmetic on whatever is linked
    {Kind::AnyAdd, "General adder component"},
    {Kind::AnyMultiply,
     "General multiplier that can be used with any combination of connectors. At the moment however, you can only "
     "use this to multiply a float array by a float to get another float array"},
    {Kind::AnyDivide, "General division component"},
    {Kind::AnyModulus, "General modulus component"},

    // Comparisons and logic
    {Kind::FloatEquals, "Determines whether two floats are same"},
    {Kind::FloatLess, "True when first float is less than the second."},
    {Kind::FloatLessOrEqual, "True when first float is less than or equal to the second."},
    {Kind::FloatGreater, "True when first float is greater than the second."},
    {Kind::FloatGreaterOrEqual, "True when first float is greater than or equal to the second."},
    {Kind::IntEquals, "Determines whether two ints are same"},
    {Kind::IntLess, "True when first int is less than the second."},
    {Kind::IntLessOrEqual, "True when first int is less than or equal to the second."},
    {Kind::IntGreater, "True when first int is greater than the second."},
    {Kind::IntGreaterOrEqual, "True when first int is greater than or equal to the second."},
    {Kind::StringEquals, "Determines whether two strings are same"},
    {Kind::BooleanAnd, "Calculates the logical AND of two boolean values"},
    {Kind::BooleanOr, "Calculates the logical OR of two boolean values"},
    {Kind::Not, "Boolean Not"},

    // Strings
    {Kind::StringAdd, "Appends one string to the end of another"},
    {Kind::StringLength, "Calculates the number of characters in a string"},
    {Kind::StringExtract, "Gets the sub string of a particular length at a particular position in a string",
     In{"", "Start Position", "Number of characters"}},
    {Kind::StringFind,
     "Finds the position of the first occurance of a given sub string.\n"
     "A value of -1 indicates that the sub string was not found",
     In{"", "Sub string to find", "Case Sensitive", "Reverse find from end to start"},
     Out{"Position or -1"}},
    {Kind::StringSplit, "Splits a string in two at a particular position",
     In{"", "Split Position"},
     Out{"Left of Pos", "Right of Pos"}},
    {Kind::StringReplace, "Replaces part of a string with a new sub string",
     In{"", "Replace Position", "Replacement String"}},
    {Kind::FormatString, "Formats integer and float data into a string based on a supplied format specification",
     In{"Float or Int for formatting", "Format specification string"},
     Out{"Formatted String"}},
    {Kind::NewLine, "Outputs the newline string"},
    {Kind::AsciiToString, "Returns the string character for the input Ascii character code"},
    {Kind::StringToAscii, "Returns the Ascii character code for the first character of the input string"},
    {Kind::IntToHex, "Calculates the hexadecimal equivalent of a decimal integer"},
    {Kind::HexToInt, "Calculates the decimal integer equivalent of a hexadecimal number"},

    // ---- Flow -------------------------------------------------------------------------------------------------------

    // Triggers
    {Kind::TriggerButton, "Sends a trigger when you click the red button"},
    {Kind::AfterLoad, "Sends one trigger through the output after schematic is loaded"},
    {Kind::BoolToTrueTrigger, "Sends a trigger when a boolean value changes from False to True"},
    {Kind::BoolToFalseTrigger, "Sends a trigger when a boolean value changes from True to False"},
    {Kind::IntTransition, "Sends a trigger for a specified transition.",
     In{"Integer value to monitor", "Trasition start value", "Transition target value"},
     Out{"Trigger sent when transition occurs"}},
    {Kind::TriggerBlocker, "Prevents a change to a float value from propagating through a schematic"},
    {Kind::TriggerSwitch, "Allows triggers to pass through only when the boolean input is True"},
    {Kind::TriggerDiv, "Divide the number of trigger events generated"},
    {Kind::TriggerThread,
     "Creates a new thread and sends a trigger out from the new thread.\n"
     "WARNING: This component is not stable and should be avoided unless you have a specific use for it that you "
     "have tried and are happy with"},

    // Counters and loops
    {Kind::Counter, "Simple counter that increments in unit steps from zero whenever the Step input is triggered",
     In{"Increment counter by 1", "Reset the counter to 0"},
     Out{"Current Value"}},
    {Kind::CounterAdvanced, "Advanced counter that allows you to set the range, start point and direction of counting",
     In{"", "Reset the counter to start", "Max Value", "Min Value", "0=Up 1=Down 2=UpDown", "Start Position"},
     Out{"Current Value", "Reached Max", "Reached Min"}},
    {Kind::IntLoop, "Loops over N integers in integer steps, starting with First, sending a trigger on each iteration",
     In{"Number of iterations (max 1000 unless NoLim is true)", "First value in the loop", "Starts the loop",
        "Ignore the 1000 step limit"},
     Out{"Current loop value", "Step", "Finished"}},
    {Kind::StateMachine, "Behaves as a state machine defined by a string",
     In{}, Out{"Current State", "Map syntax correct"}},

    // Time
    {Kind::Ticker25, "Sends triggers 25 times per second. Use this for GUI refreshes or as part of a counter"},
    {Kind::Ticker40, "Sends triggers 40 times per second. Use this for GUI refreshes or as part of a counter"},
    {Kind::Ticker100, "Sends triggers 100 times per second. Use this for GUI refreshes or as part of a counter"},
    {Kind::Timer,
     "General timer with a duration and start and stop triggers.\n"
     "WARNING: the system can hang if you trigger events that take significant processing time (eg. redraws) with a "
     "timer that has a very short duration",
     In{"Time Duration in Milliseconds", "Starts the timer", "Stops the timer"},
     Out{"Trigger when duration has elapsed"}},
    {Kind::Sleep, "Sleeps for a specified time in ms"},

    // Switches, which pass on the input that changed last
    {Kind::FloatSwitch, kSwitch},
    {Kind::IntSwitch, kSwitch},
    {Kind::StringSwitch, kSwitch},
    {Kind::ColourSwitch, kSwitch},
    {Kind::FloatArraySwitch, kSwitch},

    // Choosing by a Boolean
    {Kind::FloatSelect, kSelect, In{"FALSE value", "TRUE value"}},
    {Kind::IntSelect, kSelect, In{"FALSE value", "TRUE value"}},
    {Kind::StringSelect, kSelect, In{"FALSE value", "TRUE value"}},

    // Sample and hold
    {Kind::FloatSampleAndHold, kSampleAndHold},
    {Kind::IntSampleAndHold, kSampleAndHold},
    {Kind::StringSampleAndHold, kSampleAndHold},
    {Kind::AreaSampleAndHold, kSampleAndHold},
    {Kind::FloatArraySampleAndHold, kSampleAndHold},
    {Kind::IntArraySampleAndHold, kSampleAndHold},
    {Kind::StringArraySampleAndHold, kSampleAndHold},

    // Routing
    {Kind::Selector,
     "Selects the value at a particular input. To add another input, simply link to the bottom connector. You can "
     "add as many inputs as you like.",
     In{"Index"}},
    {Kind::OldSelector,
     "Selects the value at a particular input. To add another input, simply link to the bottom connector. You can "
     "add as many inputs as you like.",
     In{"Index"}},
    {Kind::Multiplexer,
     "Connects the input to a selected output. To add another output, simply link to the bottom connector. You can "
     "add as many outputs as you like.",
     In{"Index"}},
    {Kind::ModulationMatrix,
     "Routes signals from one or more inputs to one or more outputs, ideal for creating a modulation matrix.\n"
     "Connections should be pairs of input and output indexes, comma separated eg. 1,1,2,0,0,1",
     In{"Connections"}},
    {Kind::BusCreate,
     "Allows you to combine several channels of data into just one. This can greatly simplify a schematic as data "
     "can be passed in just a single bus link.\n"
     "The channels are defined by a comma separated string which provides a name for each channel. You can extract "
     "data from a bus using the Bus Extract component",
     In{"Channel Names"}},
    {Kind::BusExtract,
     "Allows you to extract data from a bus. A comma separated input string determines which channels you extract "
     "from the bus and in what order",
     In{"Channel Names"}},

    // ---- Arrays -----------------------------------------------------------------------------------------------------

    // Float arrays
    {Kind::FloatArray, "Stores an array of floats",
     In{"Value to set at given index", "Index of entry to set", "Sets the value at the given index",
        "Clears the array of all entries", "Makes the array equal to the input array"},
     Out{"The array of floats", "Trigger when finished changing the array", "Curren size of the array"}},
    {Kind::FloatArrayGetAt, "Extracts a float from an array of floats",
     In{"Array to get a float from", "Index of the required value", "Gets the value at the index"},
     Out{"Value at the specified index", "Trigger sent when done"}},
    {Kind::FloatArraySection, "Extracts a particular section of a float array",
     In{"", "Number of Values", "Index of First Value"}},
    {Kind::ShiftFloatArray,
     "Shifts entries in a float array to the right (positive shift value) or left (negative shift value). Entries "
     "wrap round as they pass off either end",
     In{"Array to shift", "No. of entries to shift right (-ve = left)", "Performs the entry shift"},
     Out{"Shifted array"}},
    {Kind::FloatArrayResample, "Up or down sample a float array to any given size",
     In{"", "New array size", "Interpolation, 0=nearest, 1=linear, 2=cubic",
        "Smooths the end points for looping waves"}},
    {Kind::FloatHistory,
     "Records a historical set of float values of a fixed size. When the maximum size is reached a newly added value "
     "will cause the oldest value in the history to be displaced",
     In{"Number of historical values", "", "", "Order so latest is last in the array"}},
    {Kind::FloatStack,
     "Stores float values in a stack. Values are pushed in and popped out on a last in, first out basis",
     In{"Value to be pushed onto the stack", "Pushes a value onto the stack", "Pops a value off the top of the stack"},
     Out{"Top item on the stack", "Number of values in the stack"}},
    {Kind::FloatArrayDraw, "For drawing a line into a float array while dragging",
     In{"Array size", "Index of value to change", "Value to change to", "Whether you're dragging",
        "Set the value at the index", "Replaces the current array"}},
    {Kind::GraphToPointArray, "Combines two graphs into an array of points.",
     In{"Array of x values", "Array of y values"},
     Out{"Array of points"}},
    {Kind::OldFloatArray,
     "Container that stores floating point data. After the number of floats in the container is set, individual "
     "elements can be set or retrieved by supplying the relevant index",
     In{"Number of Entries", "Currnet Entry Index", "Input to Set Entry"},
     Out{"Value at Current Index"}},
    {Kind::GraphCreate,
     "Creates a graph from a set of values. A value is added by sending a trigger to the Set input, the parameters "
     "supplied at the Index and Value inputs are then used to update the graph",
     In{"Number of entries", "Current index", "Value at current index", "Set value at current index"}},
    {Kind::GraphToFloat, "Extracts a float value at a particular index from a graph",
     In{"", "Index of value"},
     Out{"Value at index"}},

    // Float array arithmetic
    {Kind::AddToFloatArray, "Adds a float to all the elements in an array of floats"},
    {Kind::FloatArrayAdd, "Adds an array of floats to another array of floats"},
    {Kind::MultiplyFloatArray, "Multiplies an array of floats by a float"},
    {Kind::MultiplyFloatArrayPair,
     "Multiplies an array of floats by another array of floats.\n"
     "Elements at the same index in each of the input arrays are multiplied together"},
    {Kind::SortFloatArray, "Sorts float array data in ascending numerical order"},
    {Kind::SumFloatArray, "Outputs the sum of all values in a float array"},
    {Kind::MaxFloatArray, "Outputs the max value of the Float Array together with the index at which this occurred.",
     In{}, Out{"Index where maximum occurs", "Maximum value"}},
    {Kind::Norm, "Normalises a float array so that the values are between -1 and 1"},
    {Kind::Decibel, "Converts an array of floats to dB (20*log10)"},

    // Spectra
    {Kind::Fft, "Performs a Fast Fourier Transform using arrays of Real and Imaginary numbers",
     In{"Array of Real parts", "Array of Imaginary parts"},
     Out{"Array of transformed Real parts", "Array of transformed Imaginary parts"}},
    {Kind::InverseFft, "Performs an inverse Fast Fourier Transform using arrays of Real and Imaginary numbers",
     In{"Array of Real parts", "Array of Imaginary parts"},
     Out{"Array of transformed Real parts", "Array of transformed Imaginary parts"}},
    {Kind::GraphFft,
     "Performs a Fast Fourier Transform on a float array returning magnitude and phase for the purpose of graphing "
     "the FFT of a signal",
     In{}, Out{"Magnitude", "Phase"}},
    {Kind::RealImgToMagPhase, "Converts from Real and Imaginary parts to Magnitude and Phase (range 0 to 2pi)",
     In{"Array of Real parts", "Array of Imaginary parts"},
     Out{"Array of Magnitudes", "Array of Phases"}},
    {Kind::MagPhaseToRealImg, "Converts from Magnitude and Phase (range 0 to 2pi) to Real and Imaginary parts",
     In{"Array of Magnitudes", "Array of Phases"},
     Out{"Array of Real parts", "Array of Imaginary parts"}},
    {Kind::BiquadFrequencyResponse, "Biquad Frequency Response", In{}, Out{"Mag"}},
    {Kind::BiquadPhaseResponse, "Biquad Phase Response", In{}, Out{"Phase"}},

    // Int and string arrays
    {Kind::IntArray, "Stores an array of integers",
     In{"Value to set at current index", "Index of value to be changed", "Trigger to set the value",
        "Clears the array", "Makes the array equal to the input array"},
     Out{"The array of integers", "Trigger when array changes", "Size"}},
    {Kind::IntArrayGetAt, "Extracts an integer from an array of integers",
     In{"Array to extract from", "Index of entry to get", "Trigger to get the entry"},
     Out{"The value at the current index", "Trigger sent when done"}},
    {Kind::StringArray, "Stores an array of strings",
     In{"String to be added to the array", "Index to add the string at", "Sets the string at the index",
        "Clears the array", "Makes the array equal to the input array"},
     Out{"The array of strings", "Trigger when the array changes", "Number of entries in the array"}},
    {Kind::StringArrayGetAt, "Extracts a string from an array of strings",
     In{"", "", "Gets string at specified index"},
     Out{"String at specified index", "Done"}},
    {Kind::SortStringArray, "Sorts an array of strings in ascending alphabetical order"},
    {Kind::StringArrayFind,
     "Finds the array position of the first occurance of a given sub string.\n"
     "A value of -1 indicates that the sub string was not found",
     In{"", "Sub string to find", "Case Sensitive", "Reverse find from end to start"},
     Out{"List position or -1"}},
    {Kind::StringArraySplit, "Splits a string array in two at a particular array position",
     In{"", "Split Position"},
     Out{"Left of Pos", "Right of Pos"}},
    {Kind::StringToStringArray, "Converts a string to an array of individual character strings"},
    {Kind::StringArrayToString, "Converts a string array to a single string by appending the array entries together"},

    // ---- Parsers ----------------------------------------------------------------------------------------------------

    // A parser and its rules
    {Kind::CustomParser, "For creating a custom parser.", In{}, Out{"", "success", "before", "after"}},
    {Kind::RuleSequence, "Used for creating a sequence of rules."},
    {Kind::RuleOr, "Used for creating a parsing Or rule."},
    {Kind::RuleStar, "Kleene Star rule meaning zero or more."},
    {Kind::RulePlus, "Parsing Rule Plus meaning one or more."},
    {Kind::RuleOptional, "Optional Rule meaning zero or one."},
    {Kind::RuleAction, "Used for extracting a parsing matching string."},
    {Kind::RuleString, "Used for parsing a string."},
    {Kind::RuleRange, "Rule for matching a character between the first and second in the input string."},
    {Kind::RuleAlpha, "Rule representing alphabetic characters."},
    {Kind::RuleAlnum, "Rule representing alphanumeric characters."},
    {Kind::RuleInteger, "Used for parsing an Integer number."},
    {Kind::RuleReal, "Used for parsing a Real number."},

    // ---- MIDI, presets and the host ---------------------------------------------------------------------------------

    // MIDI messages
    {Kind::MidiEvent, "Generates a MIDI event", In{"Status", "Channel", "Data 1", "Data 2", "Send event"}},
    {Kind::MidiSplitter,
     "Splits midi messages into component parts comprising status byte, midi channel, first data byte and second "
     "data byte\n"
     "You'll need to refer to a MIDI resource in order to interpret these values.",
     In{}, Out{"Status", "Channel", "Data 1", "Data 2", "Changed"}},
    {Kind::NoteEvent, "Generates a full note with NoteOn and NoteOff Midi events",
     In{"MIDI Channel (1-16)", "MIDI note number", "Velocity of note (0-127)", "Note duration in ms",
        "Send the note event"}},
    {Kind::NoteEqual, "Filters out all midi notes allowing only those relating to the specified note to pass through",
     In{"", "The MIDI note you want to pass through"}},
    {Kind::NoteToInt, "Converts a note name to the corresponding Midi note number."},
    {Kind::MidiMono,
     "Generates data that can be used to control a simple mono synth.\n"
     "A more flexible voice management scheme is available through the Midi To Poly voice management module",
     In{}, Out{"Current note pitch", "Number of notes being played", "Normalised freq of current note (0-1)"}},
    {Kind::MidiControlChange, "Allows you to extract control change messages from MIDI data",
     In{"", "Control Change Parameter"},
     Out{"Control Change Value", "Change Trigger"}},
    {Kind::MidiPitchBend, "Allows you to extract pitch bend messages from MIDI data",
     In{}, Out{"Bend (0-16384,8192=centre)"}},
    {Kind::MidiAftertouch, "Allows you to extract Aftertouch (channel pressure) messages from MIDI data",
     In{}, Out{"Pressure (0-127)"}},
    {Kind::MidiChannelFilter, "Filters out all the Midi channels except the specified one with range 1 to 16",
     In{"", "Channel"}},
    {Kind::MidiBuffer, "Collects Midi events to be sent together when a flush trigger is received",
     In{}, Out{"", "Done"}},
    {Kind::SysexToString, "Converts incoming MIDI system exclusive data to a string of hex",
     In{"Sysex data"},
     Out{"Sysex data in string format", "Trigger when data arrives"}},
    {Kind::StringToSysex, "Takes a string of hex and sends it out as MIDI system exclusive data",
     In{"Sysex data in string format", "Trigger to send the data out"},
     Out{"Sysex data"}},

    // MIDI ports
    {Kind::MidiInSelect, "Allows you to select a single MIDI In device to receive data from",
     In{"Index of device you want or -1 for no device"},
     Out{"MIDI from selected device", "Currently selected device", "Trigger when the chosen device is already in use"}},
    {Kind::MidiOutSelect, "Allows you to select a single MIDI Out device to send data to",
     In{"Midi to send to selected device", "Index of device you want or -1 for no device"},
     Out{"Currently selected device", "Trigger when the chosen device is already in use"}},
    {Kind::MidiInDevices, "Returns the number of available MIDI In devices and their names",
     In{},
     Out{"Number of devices", "Array of device names", "Array indicating device availablilty (1=available,0=in use)"}},
    {Kind::MidiOutDevices, "Returns the number of available MIDI Out devices and their names",
     In{},
     Out{"Number of devices", "Array of device names", "Array indicating device availablilty (1=available,0=in use)"}},
    {Kind::MidiGetPort,
     "Extracts the port information from a midi message\n"
     "If no port information is present -1 is returned.",
     In{"Midi to extract port data from"},
     Out{"Port number or -1 if no port information is present"}},
    {Kind::MidiFilterPort,
     "Filters out midi messages allowing only those relating to the specified port to pass through",
     In{"Midi data to filter", "Port number to filter on"},
     Out{"Filtered MIDI for the selected port only"}},
    {Kind::MidiSetPort, "Sets the port for a MIDI message",
     In{"Midi data you want to change", "Port number to set for the MIDI data"},
     Out{"New MIDI data now associated with the new port"}},

    // Presets
    {Kind::PresetManager,
     "Drop this into a VST module to enable preset handling. You can set the number of presets and give each one a "
     "name.\n"
     "Use this component to control a set of Preset Parameter components",
     In{"Number of programs", "Current program", "Name of the program", "Lock/Unlock programs",
        "Save current program regardless of lock", "Set all the program names"},
     Out{"", "Current program index", "Current program name (max 24 chars)", "Program name list",
         "Before program change", "After program change"}},
    {Kind::VstParameter, "Defines a parameter that can be automated and/or used as part of a preset",
     In{"", "Value", "Name of parameter (opt)", "Display value (opt)", "Display units (opt)",
        "Can be automated (opt)", "Store in presets (opt)", "Default value (opt)",
        "Send automation recording to host (opt)"},
     Out{"Current value", "Before Change", "After Change"}},
    {Kind::VstParameterArray,
     "Defines an array of VST parameters that you can then automate and/or use to create presets",
     In{"", "Number of entries", "Current index", "Value at current index", "Name for array of params (opt)",
        "Display value for param at current index (opt)", "Display units (opt)", "Can be automated (opt)",
        "Store in presets (opt)", "Default value (opt)", "Whole array for current program",
        "Resets array for current index to default", "Send automation recording to host (opt)"},
     Out{"Graph of parameters", "Value at current index", "Current index", "Before Change", "After Change"}},
    {Kind::VstPresetString,
     "Defines a text string that can be used as part of a preset.\n"
     "Strings are restricted to a maximum of 255 characters in length",
     In{"", "Value (255 chars max)", "Name of parameter (opt)", "Default value (opt)"},
     Out{"Current value", "Before Change", "After Change"}},
    {Kind::PresetTextFile, "Allows you to save preset data to or load data from a text file",
     In{"Path to preset data text file", "Save preset data to file", "Load preset data from file",
        "False=All programs, True=Current program", "Save or load parameter order info",
        "Program names used when saving"},
     Out{"", "Program name(s) when loading", "Before load/save", "After load/save"}},
    {Kind::ToChildPresets,
     "The Preset Manager component will automatically link to presets contained within child modules that are "
     "attached to a From Parent Manager component. The To Child Presets component is provided to allow you to "
     "control when those links are establised.\n"
     "This is an advanced component and is not usually needed"},
    {Kind::ToParentManager,
     "Attach this to the Preset input of a Preset Parameter component if you want to automatically link to the "
     "Preset Manager without having to create any links. This can be useful when you have many modules that make up "
     "your synth and you want to avoid cluttering your schematic by linking the Preset Manager to every module"},

    // The host's clock
    {Kind::SampleRate, "Outputs the current sample rate within Velomander or a host", In{}, Out{"Sample Rate"}},
    {Kind::SamplePosition, "Outputs the current song's current sample position when your VST is used within a host",
     In{}, Out{"Sample Position"}},
    {Kind::PpqPosition,
     "Outputs the current song's quarter position when your VST is used within a host. This is a floating point "
     "value, for more details see the VST sdk documentation",
     In{}, Out{"PPQ Position"}},
    {Kind::BarStartPosition,
     "Outputs the current song's bar start position (in 1 pulse (unit) per quarter) when your VST is used within a "
     "host. For more details see the VST sdk documentation",
     In{}, Out{"Bar start position"}},
    {Kind::Tempo, "Outputs the current song's tempo when your VST is used within a host", In{}, Out{"Tempo (BPM)"}},
    {Kind::TempoFloat, "Outputs the current song's tempo when your VST is used within a host",
     In{}, Out{"Tempo (BPM)"}},
    {Kind::TimeSignature,
     "Outputs the current song's time signature when your VST is used within a host. This is represented by a "
     "numerator and denominator (for example, numerator=1 & denominator=4 for time signature of 1/4 ). For more "
     "details see the VST sdk documentation",
     In{}, Out{"Numerator", "Denominator"}},
    {Kind::TimeSignatureFloat,
     "Outputs the current song's time signature when your VST is used within a host. This is represented by a "
     "numerator and denominator (for example, numerator=1 & denominator=4 for time signature of 1/4 ). For more "
     "details see the VST sdk documentation",
     In{}, Out{"Numerator", "Denominator"}},
    {Kind::IsPlaying,
     "When your VST is used within a host this component will output 1.0 when the host is playing and 0.0 otherwise",
     In{}, Out{"1 if playing, 0 otherwise"}},
    {Kind::IsPlayingBoolean,
     "When your VST is used within a host this component will output 1.0 when the host is playing and 0.0 otherwise",
     In{}, Out{"True if host is playing, False otherwise"}},
    {Kind::TimingInfo,
     "Provides information relating to timing and playback when your VST is used inside a host.\n"
     "The BPM input is provided so that you can test your schematic with a particular tempo value",
     In{"Used for testing"},
     Out{"Sample Rate", "Tempo ( BPM )", "Host is Playing"}},

    // Running as a plug-in
    {Kind::VstPluginInfo,
     "Provides default VST plugin information for a module. This is optional but is helpful if you want to use the "
     "same information every time you export a plugin. Any data not provided will use the global setting",
     In{"Type: 0=effect, 1=instrument", "Plugin Name", "Vendor Name", "Version Number", "Target Folder",
        "Four Character ID", "Support for SSE and SSE2"}},
    {Kind::DelayCompensation,
     "Allows you to send latency delay compensation to a host in an exported plugin. In line with the VST SDK, the "
     "delay time is expressed as a number of samples.\n"
     "You should only use this component once per plugin",
     In{"Delay compensation (samples)"}},
    {Kind::PluginFolder,
     "Gives you the folder where your plugin or standalone exe resides.\n"
     "When working inside Velomander you can provide a fixed folder path for testing purposes otherwise the folder "
     "used is your VST plugins folder",
     In{"Folder to use while testing inside Velomander"},
     Out{"Folder where the plugin or exe is installed"}},
    {Kind::VstEditorOpen, "Returns True if the editor window for an exported VST is open in a host",
     In{}, Out{"True if the vst editor window is open in a host"}},
    {Kind::OfflineMode,
     "When used inside an exported VST this component will determine whether the host is in offline mode or not",
     In{}, Out{"True if host is in offline mode"}},
    {Kind::InternalController,
     "Creates a new internal controller which is then accessible in Dorvane Studio. Note that a name must be "
     "provided or no controller will be created",
     In{"Name for the controller", "Value to set the controller (0-1)"}},
    {Kind::ClearAudio,
     "Clears all playing notes and resets all audio streams. This is useful for clearing delay buffers in a mono "
     "section for example",
     In{"Clear playing notes and flush all audio streams"}},
    {Kind::Settings, "Gives you access to a range of system parameters and settings"},
    {Kind::Developer, "Place inside a module to make it only show in developer mode"},

    // Hosting plug-ins
    {Kind::VstPlugin,
     "Hosts a VST plugin. Drag to a schematic then click to get a list of available plugins (plugin DLLs must be "
     "placed in a folder called VST inside your Velomander install folder"},
    {Kind::VstCanDo, "Allows you to investigate the capabilities of a VST plugin", In{"", "CanDo"}},
    {Kind::HostedVstParameter, "Allows you to get information about a particular parameter used by a VST",
     In{"", "Index"}},
    {Kind::HostedVstParameterChange,
     "Shows the index of the parameter that was just changed when interacting with a VST plugin"},

    // ---- The system -------------------------------------------------------------------------------------------------

    // Files and the machine
    {Kind::TextLoad, "Loads a text file from the specified path",
     In{"Full path to text file", "Loads the text file"},
     Out{"The contents of the file", "Trigger sent when done"}},
    {Kind::TextSave, "Saves a text file with specified path and content",
     In{"The text to save to file", "Full path to the target file", "Save the file"},
     Out{"Trigger sent when done"}},
    {Kind::FindFiles, "Find all files in the specified folder.",
     In{"Path to folder + filter", "Starts finding"},
     Out{"Filenames with extensions", "Number of files found", "Done"}},
    {Kind::ShellExecute, "Executes a program given a path and optional parameters", In{}, Out{"Done"}},
    {Kind::WebUrl, "Opens a given URL in the default browser for the local machine",
     In{"URL of web page or file", "Opens the URL in the default browser"}},
    {Kind::Time, "Gets the current system time",
     In{"Gets (and stores) the current time"},
     Out{"Weekday: 0=Sun, 1=Mon...", "Day", "Month: 0=Jan, 1=Feb...", "Year", "Hour", "Minute", "Second", "Millisec"}},
    {Kind::MacAddress,
     "Gets the MAC addresses of all network devices on the host PC.\n"
     "The addresses are returned as a comma separated list.\n"
     "WARNING: may not return any addresses on some systems",
     In{}, Out{"System MAC address"}},
    {Kind::HardDiskSerial, "Returns the serial for the first hard disk on the host PC",
     In{}, Out{"Hard disk serial number"}},

    // Databases
    {Kind::Database, "Opens a connection to a database"},
    {Kind::DatabaseQuery, "Performs a query on a database",
     In{"", "", "", "Texts for the ? markers in the SQL (opt)"}, Out{"", "Done"}},
    {Kind::DatabaseGetFields,
     "Creates a comma separated string of all the fields in a recordset with a specified name."},
    {Kind::DatabaseLoop, "Loops through all the records in the record set"},

    // Debugging
    {Kind::Debug, "For internal debugging use.", In{}, Out{"", "type name"}},
    {Kind::DebugString, "Used to look at a component's debug information."},
    {Kind::Crash, "", In{}, Out{"type"}},
};
// clang-format on

constexpr bool TextsFollowTheKindTable()
{
    const KindRow* row = std::begin(kKindTable);
    for (const HelpTexts& texts : kHelpTexts) {
        row = std::ranges::find(row, std::end(kKindTable), texts.kind, &KindRow::kind);
        if (row == std::end(kKindTable))
            return false;
        if (texts.inputs.size() > row->Inputs().size() || texts.outputs.size() > row->Outputs().size())
            return false;
        ++row;
    }
    return true;
}

static_assert(TextsFollowTheKindTable(), "a kind is out of order, is listed twice, or has more texts than pins");

} // namespace

HelpTexts FindHelpTexts(Kind kind)
{
    const HelpTexts* texts = std::ranges::find(kHelpTexts, kind, &HelpTexts::kind);
    return texts != std::end(kHelpTexts) ? *texts : HelpTexts{kind};
}
