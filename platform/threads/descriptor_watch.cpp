#include "platform/threads/descriptor_watch.h"

#include <QSocketNotifier>

DescriptorWatch::DescriptorWatch(int descriptor, std::function<void()> read)
    : m_notifier(std::make_unique<QSocketNotifier>(descriptor, QSocketNotifier::Read))
{
    QObject::connect(m_notifier.get(), &QSocketNotifier::activated, std::move(read));
}

DescriptorWatch::~DescriptorWatch() = default;
