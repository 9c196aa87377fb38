#pragma once

#include "platform/drawing/image.h"
#include "platform/window/dirty_areas.h"
#include "platform/window/window.h"

#include <QTimer>
#include <QWidget>

#include <map>

/// The widget that shows a window's back buffer, and turns the toolkit's events into ours.
class Surface : public QWidget {
public:
    Surface(WindowContent& content, Size size, QWidget* parent);

    Size GetSize() const { return m_buffer.GetSize(); }

    /// Gives the buffer its new size at once; the toolkit's own notice waits until the widget shows.
    void Place(const QRect& place);

    void Invalidate(const Rect& area);
    const Image& DrawDirtyAreas();
    void PaintNow();

    /// Sends the releases of all keys and buttons that are down.
    void LetGo();

private:
    void paintEvent(QPaintEvent* event) override;
    void mousePressEvent(QMouseEvent* event) override;
    void mouseDoubleClickEvent(QMouseEvent* event) override;
    void mouseReleaseEvent(QMouseEvent* event) override;
    void mouseMoveEvent(QMouseEvent* event) override;
    void wheelEvent(QWheelEvent* event) override;
    void leaveEvent(QEvent* event) override;
    void keyPressEvent(QKeyEvent* event) override;
    void keyReleaseEvent(QKeyEvent* event) override;
    void focusInEvent(QFocusEvent* event) override;
    void focusOutEvent(QFocusEvent* event) override;
    bool focusNextPrevChild(bool next) override { return false; } // Tab is a key like any other

    void RenewBuffer(Size size);
    /// The screen's, except for a buffer that would get too large: its window is larger than any screen.
    float GetDensity(Size size) const;

    void Press(const QMouseEvent& event, MouseAction left, MouseAction right);
    void ReleaseButtonsBut(Qt::MouseButtons stillDown);
    void SendMouse(MouseAction action);
    void ReleaseKey(quint32 nativeKey);

    WindowContent& m_content;

    Image m_buffer;
    DirtyAreas m_dirty;
    bool m_isDrawing = false;
    QRegion m_postponed;
    QTimer m_postponement;

    Point m_pointer;
    Qt::MouseButtons m_buttonsDown;
    std::map<quint32, KeyEvent> m_keysDown; ///< As they went down: Shift may have given them another meaning since.
};
