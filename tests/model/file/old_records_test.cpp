// The same components as each version wrote them. Whichever it was, they are saved again as the latest writes them.

#include "model/module/module.h"
#include "model/synth.h"
#include "support/fixtures.h"
#include "support/schematic.h"

namespace {

constexpr int kLatest = GetSchematicVersion();

/// Bytes that the versions from the first to the last have.
struct Field {
    const char* hex;
    int first = 1, last = kLatest;
};
using Fields = std::vector<Field>;

Fields operator+(Fields front, const Fields& back)
{
    front.insert(front.end(), back.begin(), back.end());
    return front;
}

// clang-format off
Fields Head(const char* kind)
{
    return {{kind}, {"04 04 00"}}; // position and label
}

/// Version 1 has the version of its links where later ones have zoom and scroll position.
Fields ModuleHead(const char* ownVersion = "0200")
{
    return {{"0100"}, {ownVersion, 1, 1}, {"00000041 00000000 00000000", 2}, {"00 04 04"}};
}

const Fields kNoLinks    {{"00", 1, 77}, {"0000", 78}};
const Fields kEmptyModule = ModuleHead() + Fields{{"00"}} + kNoLinks + Fields{{"06000000 03000000"}, {"00"}};
//                         position                      box                           anchors     shown
const Fields kView       {{"00000000 00000000", 10}, {"0C000000 0A000000", 53}, {"0F", 55}, {"01", 56}};
const Fields kOwnWireless{{"07000000 01 00000000", 101}};
//                         position, box                             area
const Fields kViewOfRow  {{"0000803F 00000040 08000000 03000000"}, {"00000000 00000000", 55}};

/// From a Graph port, which is now called a Float Array, to a port for the same. Any byte used to mean "chosen".
Fields LinkedPorts(const char* chosen, const char* ownVersion = "", const char* bendPointsOfVersion1 = "")
{
    return ModuleHead(ownVersion) + Fields{{"02"}} +
        Head("8A00") + Fields{{"0A", 1, 87}, {"17", 88}, {"02", 6, 59}, {chosen, 60}, {"00", 11}} +
        Head("8B00") + Fields{{"0A000000", 1, 87}, {"17000000", 88}, {"02", 6, 59}, {chosen, 60}} +
        Fields{{"01", 1, 77}, {"0100", 78}, {bendPointsOfVersion1, 1, 1}, {"00", 2}, {"0000 00  0100 00"}, {"00 00", 62},
               {"06000000 04000000"}, {"00", 3}, {"0F", 12, 54}, {"00", 54}, {"00", 57}, {"00 00", 67}, {"00", 101}};
}

const struct {
    const char* what;
    int oldest, newest;
    Fields record;
} kCases[] = {
    {"ports and a link", 6, kLatest, LinkedPorts("01")},
    {"ports without flags", 1, 5, LinkedPorts("00", "0200", "0000")},
    {"bend points in version 1", 1, 1, LinkedPorts("00", "0300", "00")},

    {"a Module GUI, whose box was the module's", 1, kLatest,
     ModuleHead() + Fields{{"01"}} + Head("1000") + kView + kNoLinks +
         Fields{{"0C000000 0A000000", 1, 52}, {"06000000 03000000", 53}, {"00", 3}, {"0F", 12, 54}, {"02", 54},
                {"00", 57}, {"00 00", 67}, {"00", 101}}},
    {"an automatic front panel", 57, kLatest,
     kEmptyModule + Fields{{"02 01"}} + kView + Fields{{"FF7F", 61}} + kOwnWireless + Fields{{"00 00", 67}, {"00", 101}}},
    {"an open properties panel", 67, kLatest,
     kEmptyModule + Fields{{"01 00 01"}} + kView + kOwnWireless + Fields{{"00"}, {"00 00", 69}, {"01", 101}}},

    {"a wireless output", 1, kLatest, Head("9101") + Fields{{"02000000 01"}, {"00000000", 101}}},
    {"a wireless input", 1, kLatest, Head("9201") + Fields{{"02 01"}, {"FF7F", 58}}},

    {"a String", 1, kLatest, Head("5800") + Fields{{"00002041", 4}, {"00", 53}, {"00", 54}, {"01 61"}}},
    {"a property without a layout", 53, 53, Head("5800") + Fields{{"00002041 01"}, {"01 00000000 00000000", 54}, {"00"}}},
    {"a property without an order", 54, 57,
     Head("5800") + Fields{{"00002041 01 01"}, {"02000000", 61}} + kViewOfRow + kViewOfRow + Fields{{"00000000", 61}, {"00"}}},
    {"a property", 58, kLatest,
     Head("5800") + Fields{{"00002041 01 01"}, {"02000000", 61}} + kViewOfRow + kViewOfRow +
         Fields{{"02000000", 61}, {"0100 0000"}, {"00"}}},

    {"a Bitmap", 1, kLatest, Head("6900") + Fields{{"00", 79}, {"00000000"}}},
};
// clang-format on

Bytes RecordOf(const Fields& fields, int version)
{
    std::string hex;
    for (const Field& field : fields)
        hex += field.first <= version && version <= field.last ? field.hex : "";
    return FromHex(hex);
}

TEST_F(SchematicTest, EveryVersionOfARecordMeansTheSame)
{
    for (const auto& [what, oldest, newest, fields] : kCases) {
        for (int version = oldest; version <= newest; ++version) {
            SCOPED_TRACE(std::string(what) + " of version " + std::to_string(version));
            const Bytes old = RecordOf(fields, version);
            ArchiveReader reader(old);
            CInst& inst = *root->AddInst(Kind{reader.ReadU16()}, {});
            ASSERT_NO_THROW(inst.LoadBin(reader, version));
            ASSERT_EQ(reader.BytesLeft(), 0);

            ArchiveWriter again;
            inst.SaveBin(again);
            ASSERT_EQ(ToHex(again.Written()), ToHex(RecordOf(fields, kLatest)));
            root->Contents().DeleteInst(inst);
        }
    }
}

} // namespace
