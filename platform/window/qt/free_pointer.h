#pragma once

#include <QAbstractNativeEventFilter>
#include <QPointer>
#include <QWidget>

#include <optional>

/// Lets a drag go on where the screen ends. The X server reports how far the mouse itself goes, too. While one of these
/// lives, the widget gets its moves from that, and not from the pointer, which stops at the edge.
class FreePointer : public QObject, QAbstractNativeEventFilter {
public:
    explicit FreePointer(QWidget* widget);
    ~FreePointer() override;

private:
    bool nativeEventFilter(const QByteArray&, void* message, qintptr*) override;
    bool eventFilter(QObject*, QEvent* event) override;
    void Follow(int device, QPointF step);
    void TellWidget();

    QPointer<QWidget> m_widget;
    std::optional<int> m_mouse; ///< The device that moved first; 0 if it only says where it is.
    QPointF m_start;            ///< on the desktop
    QPointF m_way;              ///< from there
};
