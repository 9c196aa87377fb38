#include "model/file/module_file.h"

#include "catalogue/kinds.h"
#include "model/file/scramble.h"
#include "model/inst_ref.h"
#include "model/module/module.h"
#include "model/properties/property_rows.h"
#include "model/wireless/matching.h"
#include "model/wiring/journey.h"
#include "platform/files/archive.h"
#include "platform/files/files.h"
#include "platform/files/settings.h"
#include "platform/files/zip.h"
#include "platform/messages.h"

namespace {

constexpr char kZipEntry[] = "schematic.vlm";
/// The stream and what is built from it must both fit into memory.
constexpr size_t kLongestStream = 512 << 20;

Bytes Unwrap(ByteSpan file)
{
    if (AsText(file).starts_with("PK"))
        return UnzipFirstEntry(file, kLongestStream);
    static const Bytes kScrambledZip = Scrambled(AsBytes("PK\3\4"));
    if (AsText(file).starts_with(AsText(kScrambledZip)))
        return UnzipFirstEntry(Unscrambled(file), kLongestStream);
    return {file.begin(), file.end()};
}

Bytes Wrap(const Bytes& stream)
{
    if (stream.size() > kLongestStream)
        throw ArchiveError("The schematic is too large to be loaded again.");
    return GetAppSettings().fileCompression ? ZipOneEntry(kZipEntry, stream) : stream;
}

/// Keeps a load's remarks until it is known to succeed: a load that fails has one message, the reason.
class Remarks {
public:
    void Show(const std::string& path)
    {
        m_redirect.reset();
        for (const std::string& text : m_texts)
            ShowMessage(path.empty() ? text : path + ": " + text);
    }

private:
    /// A damaged file may have something wrong with each of its links.
    static constexpr size_t kMost = 10;

    std::vector<std::string> m_texts;
    std::optional<MessageRedirect> m_redirect{[this](const std::string& text) {
        if (m_texts.size() < kMost && !std::ranges::count(m_texts, text))
            m_texts.push_back(text);
    }};
};

void LoadRoot(ArchiveReader& archive, CSynth& synth, int version)
{
    const Kind kind{archive.ReadU16()};
    if (kind != Kind::Module && kind != Kind::OldModule && kind != Kind::LockedModule)
        throw ArchiveError("The file holds no module.");
    synth.Root().LoadBin(archive, version);
}

/// The root finds its preset manager by itself, so the path is only checked.
void CheckPresetManager(const IndexPath& path, CInstCustom& root)
{
    CInstRef manager;
    if (!path.empty() &&
        (!manager.SetFromIndexPath(CInstRef(&root), path) || manager.Get()->GetKind() != Kind::PresetManager))
        ShowMessage("Could not find preset manager");
}

RecordContext::Purpose PurposeOf(const ModuleHeader& header)
{
    return header.exported ? RecordContext::Purpose::Export : RecordContext::Purpose::File;
}

void Load(ArchiveReader& archive, CSynth& synth, const ModuleHeader& header, CSerializeProgress& progress)
{
    const auto loading = synth.Loading();
    RecordContext context{.purpose = PurposeOf(header), .progress = &progress};
    context.pictures.LoadBin(archive);
    ArchiveReader records(archive.ReadBytes(archive.BytesLeft()), &context);
    LoadRoot(records, synth, header.version);
    CheckPresetManager(ReadIndexPath(records), synth.Root());
    if (records.BytesLeft() > 0)
        throw ArchiveError("The file goes on behind its end.");
    LinkAllWireless(synth);
    synth.RunAfterLoadQueue();
}

/// In the editor a module's box may have been plain, or have shown its properties. A player has no way back from that.
void ShowFrontPanel(ModulePanels& panels)
{
    if (panels.GetGui(PanelKind::Front) && !panels.Shows(PanelKind::Front))
        panels.ToggleFrontPanel();
}

} // namespace

ModuleHeader ReadModuleHeader(ByteSpan file)
{
    const Bytes stream = Unwrap(file);
    ArchiveReader archive(stream);
    return ModuleHeader::Load(archive);
}

LoadedModule ReadModuleFile(ByteSpan file, const ComponentFactory& factory, LoadOptions options)
{
    const Bytes stream = Unwrap(file);
    ArchiveReader archive(stream);
    const ModuleHeader header = ModuleHeader::Load(archive);

    const Journey::Cause cause;
    Remarks remarks;
    auto synth = std::make_unique<CSynth>(factory, options.role);
    synth->SetFilePath(options.path);
    CSerializeProgress progress(header.components, std::move(options.report));
    Load(archive, *synth, header, progress);
    synth->Service<PropertyRows>().Follow(); // it fills the rows, and their boxes take no text while they load
    progress.Finish();
    remarks.Show(options.path);

    if (synth->IsPlayer())
        ShowFrontPanel(synth->Root().Panels());
    synth->Compile();
    return {header, std::move(synth)};
}

void StartModule(CSynth& synth)
{
    if (synth.IsAtRest())
        return;
    synth.FireAfterLoad();
    synth.Root().UpdatePresetTable();
}

LoadedModule LoadModuleFile(ByteSpan file, const ComponentFactory& factory, LoadOptions options)
{
    LoadedModule loaded = ReadModuleFile(file, factory, std::move(options));
    StartModule(*loaded.synth);
    return loaded;
}

LoadedModule OpenModuleFile(const std::string& path, const ComponentFactory& factory, CSynth::Role role)
{
    return LoadModuleFile(ReadFile(path), factory, {.path = path, .role = role});
}

ModuleContent ReadOut(CInstCustom& module, ModuleHeader header, CSerializeProgress::Report report)
{
    CSerializeProgress progress(module.CountComponents(), std::move(report));
    RecordContext context{.purpose = PurposeOf(header), .progress = &progress};
    ArchiveWriter records(&context);
    module.SaveBin(records);
    WriteIndexPath(records, CInstRef(module.GetPresetComponent()), CInstRef(&module));

    header.version = GetSchematicVersion();
    header.components = progress.GetPosition();
    progress.Finish();
    return {std::move(header), std::move(context.pictures), std::move(context.attachments), records.Written()};
}

Bytes MakePlainFile(const ModuleContent& content)
{
    ArchiveWriter stream;
    content.header.Save(stream);
    content.pictures.SaveBin(stream);
    WriteRecords(stream, content.records, content.attachments);
    return stream.Written();
}

Bytes SaveModuleFile(CInstCustom& module, ModuleHeader header, CSerializeProgress::Report report)
{
    return Wrap(MakePlainFile(ReadOut(module, std::move(header), std::move(report))));
}
