#pragma once

#include <QAbstractNativeEventFilter>
#include <QPointer>
#include <QWidget>

#include <map>

/// Lets a drag go on where the screen ends. The X server reports how far a mouse itself goes, too. While one of these
/// lives, the widget gets its moves from that, and not from the pointer, which stops at the edge.
class FreePointer : public QObject, QAbstractNativeEventFilter {
public:
    explicit FreePointer(QWidget* widget);
    ~FreePointer() override;

private:
    bool nativeEventFilter(const QByteArray&, void* message, qintptr*) override;
    bool eventFilter(QObject*, QEvent* event) override;
    void Follow(int device, QPointF step);
    void Go(QPointF step);
    void TellWidget();

    QPointer<QWidget> m_widget;
    std::map<int, bool> m_tellsSteps; ///< for each device that has moved
    bool m_isFree = false;            ///< whether the latest one does

    // In the widget, as the desktop has gaps between scaled screens
    QPointF m_pointer;
    QPointF m_place; ///< where the pointer would be without edges
};
