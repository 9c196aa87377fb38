#include "platform/window/qt/surface.h"

#include "platform/drawing/graphics.h"
#include "platform/drawing/qt/conversions.h"
#include "platform/scope.h"
#include "platform/threads/ui_thread.h"
#include "platform/window/qt/held_keys.h"
#include "platform/window/qt/keys.h"

#include <QCoreApplication>
#include <QPainter>

#include <cmath>

using namespace std::chrono_literals;

namespace {

/// A picture that asks for the next one while it is drawn would else take all the processor's time.
constexpr auto kPauseBetweenPictures = 10ms;

constexpr Point kOutside{-1, -1};

} // namespace

Surface::Surface(WindowContent& content, Size size, QWidget* parent)
    : QWidget(parent), m_content(content), m_buffer(size, GetDensity(size))
{
    resize(size.width, size.height);
    setAttribute(Qt::WA_OpaquePaintEvent);
    setMouseTracking(true);
    setFocusPolicy(Qt::StrongFocus);
    m_dirty.Add(m_buffer.Bounds());

    m_postponement.setSingleShot(true);
    m_postponement.setInterval(kPauseBetweenPictures);
    m_postponement.callOnTimeout([this] { update(std::exchange(m_postponed, {})); });
}

void Surface::Place(const QRect& place)
{
    setGeometry(place);
    if (const Size size = FromQt(place).GetSize(); size != GetSize())
        RenewBuffer(size);
}

void Surface::RenewBuffer(Size size)
{
    m_buffer = Image(size, GetDensity(size));
    Invalidate(m_buffer.Bounds());
}

float Surface::GetDensity(Size size) const
{
    const float density = devicePixelRatioF();
    const bool fits = density * size.width * density * size.height < Image::kMaxPixels;
    return fits ? std::max(density, 1.0f) : 1;
}

void Surface::Invalidate(const Rect& area)
{
    Rect visible = area.Intersected(m_buffer.Bounds());
    if (visible.IsEmpty())
        return;
    visible = visible.Inflated(m_buffer.GetSharedRim());
    m_dirty.Add(visible);
    if (m_isDrawing) {
        m_postponed += ToQt(visible);
        m_postponement.start();
    } else {
        update(ToQt(visible));
    }
}

const Image& Surface::DrawDirtyAreas()
{
    if (m_isDrawing)
        return m_buffer;
    if (m_buffer.GetDensity() != GetDensity(GetSize()))
        RenewBuffer(GetSize()); // the window is on another screen now
    const ScopedValue drawing(m_isDrawing, true);
    for (const Rect& area : m_dirty.Take()) {
        Graphics graphics(m_buffer, area);
        BackgroundListener::Run([&] { m_content.OnPaint(graphics, area.Inflated(m_buffer.GetSharedRim())); });
    }
    return m_buffer;
}

void Surface::PaintNow()
{
    if (!m_isDrawing)
        QCoreApplication::sendPostedEvents(window(), QEvent::UpdateRequest);
}

void Surface::paintEvent(QPaintEvent* event)
{
    const QImage& picture = DrawDirtyAreas().Native();
    QPainter painter(this);
    painter.setCompositionMode(QPainter::CompositionMode_Source);

    // Pixel for pixel, also where the surface begins between two pixels of the screen.
    const QTransform toScreen = painter.deviceTransform();
    const float scale = devicePixelRatioF() / m_buffer.GetDensity();
    painter.setTransform(QTransform(scale, 0, 0, scale, std::round(toScreen.dx()), std::round(toScreen.dy())) *
                         toScreen.inverted());
    for (const QRect& part : event->region()) {
        const QRect pixels = ToQt(Enclosing(ToRectF(FromQt(part)).Scaled(m_buffer.GetDensity())));
        painter.drawImage(pixels.topLeft(), picture, pixels);
    }
}

void Surface::LetGo()
{
    ReleaseButtonsBut(Qt::NoButton);
    while (!m_keysDown.empty())
        ReleaseKey(m_keysDown.begin()->first);
}

void Surface::mousePressEvent(QMouseEvent* event)
{
    Press(*event, MouseAction::LeftDown, MouseAction::RightDown);
}

void Surface::mouseDoubleClickEvent(QMouseEvent* event)
{
    Press(*event, MouseAction::LeftDoubleClick, MouseAction::RightDoubleClick);
}

void Surface::mouseReleaseEvent(QMouseEvent* event)
{
    m_pointer = FromQt(event->pos());
    ReleaseButtonsBut(event->buttons());
}

void Surface::mouseMoveEvent(QMouseEvent* event)
{
    ReleaseButtonsBut(event->buttons()); // a box or a menu may have swallowed the release
    m_pointer = FromQt(event->pos());
    SendMouse(MouseAction::Move);
}

void Surface::wheelEvent(QWheelEvent* event)
{
    m_pointer = FromQt(event->position().toPoint());
    const PointF notches = ToPointF(FromQt(event->angleDelta())) / QWheelEvent::DefaultDeltasPerStep;
    m_content.OnMouse({MouseAction::Wheel, m_pointer, GetModifiers(), notches});
}

void Surface::leaveEvent(QEvent*)
{
    if (m_buttonsDown)
        return;
    const QPoint point = mapFromGlobal(QCursor::pos());
    const bool isOverAnotherWindow = rect().contains(point);
    m_pointer = isOverAnotherWindow ? kOutside : FromQt(point);
    SendMouse(MouseAction::Move);
}

void Surface::Press(const QMouseEvent& event, MouseAction left, MouseAction right)
{
    if (!(event.button() & (Qt::LeftButton | Qt::RightButton | Qt::MiddleButton)))
        return;
    m_pointer = FromQt(event.pos());
    m_buttonsDown |= event.button();
    SendMouse(event.button() == Qt::LeftButton    ? left
              : event.button() == Qt::RightButton ? right
                                                  : MouseAction::MiddleDown);
}

void Surface::ReleaseButtonsBut(Qt::MouseButtons stillDown)
{
    const Qt::MouseButtons released = m_buttonsDown & ~stillDown;
    m_buttonsDown &= stillDown;
    if (released & Qt::LeftButton)
        SendMouse(MouseAction::LeftUp);
    if (released & Qt::RightButton)
        SendMouse(MouseAction::RightUp);
    if (released & Qt::MiddleButton)
        SendMouse(MouseAction::MiddleUp);
}

void Surface::SendMouse(MouseAction action)
{
    m_content.OnMouse({action, m_pointer, GetModifiers()});
}

void Surface::keyPressEvent(QKeyEvent* event)
{
    const KeyEvent pressed = ToKeyPress(*event);
    if (pressed.virtualKey == 0)
        return;
    const auto [entry, isFirstPress] = m_keysDown.try_emplace(event->nativeScanCode(), pressed);
    KeyEvent key = entry->second;
    key.wasDown = !isFirstPress;
    key.modifiers = pressed.modifiers;
    key.character = pressed.character;
    m_content.OnKey(key);
}

void Surface::keyReleaseEvent(QKeyEvent* event)
{
    ReleaseKey(event->nativeScanCode());
}

void Surface::ReleaseKey(quint32 nativeKey)
{
    const auto entry = m_keysDown.extract(nativeKey);
    if (!entry)
        return;
    KeyEvent key = entry.mapped();
    key.wasDown = true;
    key.isDown = false;
    key.modifiers = GetModifiers();
    m_content.OnKey(key);
}

void Surface::focusInEvent(QFocusEvent* event)
{
    HeldKeys::Mute();
    if (event->reason() == Qt::ActiveWindowFocusReason)
        m_content.OnFocusGained();
}

void Surface::focusOutEvent(QFocusEvent* event)
{
    // A menu that opens leaves the focus here until the first press there, and that key is the menu's.
    if (event->reason() != Qt::PopupFocusReason || hasFocus())
        HeldKeys::Mute();
    LetGo();
}
