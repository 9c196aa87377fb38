#pragma once

#include <QAbstractNativeEventFilter>
#include <QPointer>
#include <QWidget>

#include <optional>

/// The X server says how far the mouse goes even where the pointer can't follow. While one of these lives, a widget
/// that the mouse is dragged from gets moves that are made of that, in place of the pointer's own.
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
    std::optional<int> m_mouse; ///< The first move tells its number, or 0 if it doesn't say how far it goes.
    QPointF m_place;
};
