#include "platform/window/clipboard.h"

#include <QClipboard>
#include <QGuiApplication>
#include <QMimeData>

void SetClipboard(const char* type, ByteSpan bytes)
{
    auto data = std::make_unique<QMimeData>();
    data->setData(type, QByteArray(reinterpret_cast<const char*>(bytes.data()), bytes.size()));
    QGuiApplication::clipboard()->setMimeData(data.release());
}

bool ClipboardHas(const char* type)
{
    const QMimeData* data = QGuiApplication::clipboard()->mimeData();
    return data && data->hasFormat(type);
}

Bytes GetClipboard(const char* type)
{
    const QMimeData* data = QGuiApplication::clipboard()->mimeData();
    const QByteArray bytes = data ? data->data(type) : QByteArray();
    return {bytes.begin(), bytes.end()};
}
