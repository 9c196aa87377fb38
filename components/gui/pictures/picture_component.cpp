#include "components/gui/pictures/picture_component.h"

#include "model/bitmaps/bitmap.h"
#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "platform/messages.h"

Image PullPicture(CInstInput& input, int id)
{
    if (const Image* image = input.GetBitmap(id))
        return *image;
    const CVLBitmap* shared = input.GetVLBitmap(id);
    return shared ? shared->GetImage() : Image();
}

ImageFormat PictureComponent::PullFormat(int in) const
{
    return PullFormatToStore(in).value_or(ImageFormat::Png);
}

std::optional<ImageFormat> PictureComponent::PullFormatToStore(int in) const
{
    const std::string name = In(in).GetString(NewTriggerId());
    return name == "none" ? std::nullopt : std::optional(FindImageFormat(name).value_or(ImageFormat::Png));
}

Image PictureComponent::ReadPicture(const std::string& path)
{
    try {
        if (!FileExists(path))
            return {};
        const Image picture = Image::Decode(ReadFile(path));
        if (picture.IsNull())
            ShowMessage(NativePath(path) + " is damaged, too large, or no PNG, JPEG, BMP, GIF or TIFF picture.");
        return picture;
    } catch (const FileError& failure) {
        ShowMessage(failure.what());
        return {};
    }
}

void PictureComponent::TriggerValues() const
{
    for (const auto& output : Outputs())
        if (output->GetType() != ConnectorType::View)
            output->SendTrigger(NewTriggerId());
}
