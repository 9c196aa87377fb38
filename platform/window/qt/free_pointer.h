#pragma once

#include <QAbstractNativeEventFilter>
#include <QPointer>
#include <QWidget>

#include <optional>

/// The pointer as it would go on a screen without edges: the X server says how far the mouse goes even where the real
/// one can't follow.
class FreePointer : public QObject, QAbstractNativeEventFilter {
public:
    /// The widget that was pressed there will hear of each move.
    explicit FreePointer(QPoint press);
    ~FreePointer() override;

    QPoint Locate(QPoint real);

    /// Leaves the real one where it is.
    void MoveTo(QPoint place);

private:
    bool nativeEventFilter(const QByteArray&, void* message, qintptr*) override;
    void TellWidget();

    QPointer<QWidget> m_widget;
    bool m_isReleased = false;
    std::optional<bool> m_followsMouse; ///< The first move tells.
    bool m_isNews = false;              ///< The widget hasn't heard of the latest move.
    QPointF m_mouse;
    QPoint m_located; ///< the latest time, but for the shift
    QPoint m_shift;   ///< by MoveTo
};
