#include "platform/window/qt/free_pointer.h"

#include <QGuiApplication>
#include <QMouseEvent>

#include <xcb/xinput.h>

namespace {

/// Chooses what the X server tells of the mouse, wherever the pointer is.
void ListenTo(uint32_t events)
{
    const auto* x11 = qGuiApp->nativeInterface<QNativeInterface::QX11Application>();
    xcb_connection_t* const server = x11 ? x11->connection() : nullptr;
    if (!server || !xcb_get_extension_data(server, &xcb_input_id)->present)
        return;
    const struct {
        xcb_input_event_mask_t head;
        uint32_t events;
    } choice{{XCB_INPUT_DEVICE_ALL_MASTER, 1}, events};
    xcb_input_xi_select_events(server, xcb_setup_roots_iterator(xcb_get_setup(server)).data->root, 1, &choice.head);
}

qreal ToReal(xcb_input_fp3232_t number)
{
    return number.integral + number.frac / 0x1p32;
}

/// In pixels. The event has a number only for each axis that has changed.
QPointF GetStep(const xcb_input_raw_motion_event_t& motion)
{
    const uint32_t axes = *xcb_input_raw_button_press_valuator_mask(&motion);
    const xcb_input_fp3232_t* next = xcb_input_raw_button_press_axisvalues(&motion);
    QPointF step;
    if (axes & 1)
        step.setX(ToReal(*next++));
    if (axes & 2)
        step.setY(ToReal(*next));
    return step;
}

} // namespace

FreePointer::FreePointer(QWidget* widget) : m_widget(widget)
{
    ListenTo(XCB_INPUT_XI_EVENT_MASK_RAW_MOTION);
    m_start = QCursor::pos(); // the mouse may have gone on since the press
    qApp->installNativeEventFilter(this);
    if (widget)
        widget->installEventFilter(this);
}

FreePointer::~FreePointer()
{
    ListenTo(0);
}

bool FreePointer::nativeEventFilter(const QByteArray&, void* message, qintptr*)
{
    const auto& event = *static_cast<const xcb_input_raw_motion_event_t*>(message);
    if (event.response_type != XCB_GE_GENERIC || !m_widget)
        return false;
    if (event.event_type == XCB_INPUT_RAW_MOTION)
        Follow(event.sourceid, GetStep(event) / m_widget->devicePixelRatioF());
    else if (event.event_type == XCB_INPUT_BUTTON_RELEASE && event.detail == XCB_BUTTON_INDEX_1)
        qApp->removeNativeEventFilter(this); // the widget may hear of it later, and the mouse goes on
    return false;
}

void FreePointer::Follow(int device, QPointF step)
{
    if (step.isNull()) // the wheel
        return;
    // A virtual machine's mouse or a remote desktop's says where it is instead, and that is near where it was.
    if (!m_mouse)
        m_mouse = step.manhattanLength() < (step - m_start).manhattanLength() ? device : 0;
    if (device != m_mouse)
        return;
    m_way += step;
    QCoreApplication::removePostedEvents(this); // a busy widget gets only the latest move
    QMetaObject::invokeMethod(this, &FreePointer::TellWidget, Qt::QueuedConnection);
}

void FreePointer::TellWidget()
{
    if (!m_widget)
        return;
    const Qt::MouseButtons down = QGuiApplication::mouseButtons() | Qt::LeftButton; // its release comes next
    const QPointF place = m_widget->mapFromGlobal(m_start) + m_way; // the desktop has gaps between scaled screens
    QMouseEvent move(QEvent::MouseMove, place, m_widget->mapToGlobal(place), Qt::NoButton, down,
                     QGuiApplication::keyboardModifiers());
    QCoreApplication::sendEvent(m_widget, &move);
}

bool FreePointer::eventFilter(QObject*, QEvent* event)
{
    if (event->type() == QEvent::MouseButtonRelease)
        QCoreApplication::sendPostedEvents(this); // the latest move comes before it
    return event->type() == QEvent::MouseMove && event->spontaneous() && m_mouse.value_or(0);
}
