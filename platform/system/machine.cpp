#include "platform/system/machine.h"

#include <QDateTime>
#include <QDir>
#include <QFile>

#include <algorithm>
#include <bit>
#include <ifaddrs.h>
#include <map>
#include <netpacket/packet.h>
#include <sys/socket.h>
#include <sys/stat.h>
#include <sys/sysmacros.h>

namespace {

/// A partition's disk is the folder above it.
bool IsOnFixedDisk(dev_t device)
{
    const QString folder = QString("/sys/dev/block/%1:%2/").arg(major(device)).arg(minor(device));
    QFile removable(folder + (QFile::exists(folder + "partition") ? "../removable" : "removable"));
    return removable.open(QIODevice::ReadOnly) && removable.read(1) == "0";
}

} // namespace

LocalTime GetLocalTime()
{
    const QDateTime now = QDateTime::currentDateTime();
    const QDate date = now.date();
    const QTime time = now.time();
    const int fields[] = {date.dayOfWeek() % 7, date.day(),    date.month(),  date.year(),
                          time.hour(),          time.minute(), time.second(), time.msec()};
    LocalTime local;
    std::ranges::copy(fields, local.begin());
    return local;
}

std::optional<std::vector<MacAddress>> GetMacAddresses()
{
    ifaddrs* interfaces = nullptr;
    if (getifaddrs(&interfaces) != 0)
        return {};
    std::map<int, MacAddress> byIndex;
    for (const ifaddrs* entry = interfaces; entry; entry = entry->ifa_next) {
        const auto* link = reinterpret_cast<const sockaddr_ll*>(entry->ifa_addr);
        if (link && entry->ifa_addr->sa_family == AF_PACKET && link->sll_halen >= sizeof(MacAddress))
            std::copy_n(link->sll_addr, sizeof(MacAddress), byIndex[link->sll_ifindex].begin());
    }
    freeifaddrs(interfaces);

    std::vector<MacAddress> addresses;
    for (const auto& [index, address] : byIndex)
        addresses.push_back(address);
    return addresses;
}

std::optional<uint32_t> GetVolumeSerial()
{
    struct stat root {};
    stat("/", &root);
    std::optional<uint32_t> first;
    const QDir volumes("/dev/disk/by-uuid");
    for (const QString& id : volumes.entryList(QDir::Files | QDir::System, QDir::Name)) {
        struct stat volume {};
        if (stat(qPrintable(volumes.filePath(id)), &volume) != 0)
            continue;
        if (volume.st_rdev == root.st_dev)
            return FoldVolumeId(id.toStdString());
        if (!first && IsOnFixedDisk(volume.st_rdev))
            first = FoldVolumeId(id.toStdString());
    }
    return first;
}

uint32_t FoldVolumeId(std::string_view id)
{
    uint32_t folded = 0;
    for (const char byte : QByteArray::fromHex(QByteArray(id.data(), id.size()))) // it skips the dashes
        folded = std::rotl(folded, 8) ^ static_cast<uint8_t>(byte);
    return folded;
}
