#include "platform/drawing/qt/typefaces.h"

#include "platform/text/qt_text.h"
#include "platform/text/text.h"
#include "platform/threads/clock.h"

#include <QDateTime>
#include <QDirIterator>
#include <QFontDatabase>
#include <QStandardPaths>
#include <QStringList>

#include <map>

namespace {

struct Typeface {
    QString installedName;
    bool alwaysBold = false;
};

struct StandIn {
    const char* family;
    const char* lookAlike;
    bool alwaysBold = false;
};

/// The families that schematics take for granted. But for Arial Black, the look-alikes have the very same widths.
constexpr StandIn kStandIns[] = {
    {"Arial", "Liberation Sans"},
    {"Arial Black", "Liberation Sans", true},
    {"Courier New", "Liberation Mono"},
    {"Times New Roman", "Liberation Serif"},
};

using Typefaces = std::map<std::string, Typeface, std::less<>>;

Typefaces ListTypefaces()
{
    Typefaces found;
    for (const QString& family : QFontDatabase::families())
        found.try_emplace(FromQString(family), Typeface{family});
    for (const StandIn& standIn : kStandIns)
        found.try_emplace(standIn.family, Typeface{standIn.lookAlike, standIn.alwaysBold});
    return found;
}

/// The toolkit looks for fonts only once. Files that have changed since this time are news to it.
QDateTime lastSearch = QDateTime::currentDateTime();

Typefaces& AllTypefaces()
{
    static Typefaces typefaces = ListTypefaces();
    return typefaces;
}

const Typeface& TypefaceOf(const std::string& family)
{
    auto found = AllTypefaces().find(family);
    if (found == AllTypefaces().end())
        found =
            std::ranges::find(AllTypefaces(), ToUpper(family), [](const auto& entry) { return ToUpper(entry.first); });
    return found != AllTypefaces().end() ? found->second : AllTypefaces().at(kDefaultFontFamily);
}

} // namespace

std::vector<std::string> FontFamilies()
{
    std::vector<std::string> families;
    for (const auto& [family, typeface] : AllTypefaces())
        families.push_back(family);
    return families;
}

void FindNewFontFamilies()
{
    constexpr std::chrono::milliseconds kTickOfFileTimes(50);
    static Clock::time_point searchedAt;
    if (Clock::now() - searchedAt < kTickOfFileTimes) // a loop of triggers asks a thousand times
        return;
    searchedAt = Clock::now();
    const QDateTime since = std::exchange(lastSearch, QDateTime::currentDateTime()).addMSecs(-kTickOfFileTimes.count());
    for (const QString& folder : QStandardPaths::standardLocations(QStandardPaths::FontsLocation))
        for (QDirIterator files(folder, QDir::Files, QDirIterator::Subdirectories); files.hasNext();)
            if (const QFileInfo file = files.nextFileInfo(); file.metadataChangeTime() >= since)
                QFontDatabase::addApplicationFont(file.filePath());
    AllTypefaces() = ListTypefaces();
}

bool HasFontFamily(std::string_view family)
{
    return AllTypefaces().contains(family);
}

QFont LayoutFont(const Font& font)
{
    const Typeface& typeface = TypefaceOf(font.family);
    QFont result(typeface.installedName);
    result.setPixelSize(kLayoutEm);
    result.setBold(typeface.alwaysBold || (font.style & Font::kBold));
    result.setItalic(font.style & Font::kItalic);
    result.setHintingPreference(QFont::PreferNoHinting);
    // Without kerning and ligatures a text is as wide as its letters, which is what panels are laid out for.
    result.setKerning(false);
    result.setStyleStrategy(QFont::StyleStrategy(QFont::PreferNoShaping | QFont::NoSubpixelAntialias));
    return result;
}
