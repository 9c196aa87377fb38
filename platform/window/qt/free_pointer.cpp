#include "platform/window/qt/free_pointer.h"

#include <QApplication>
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
    if (!widget)
        return;
    ListenTo(XCB_INPUT_XI_EVENT_MASK_RAW_MOTION);
    m_place = m_pointer = widget->mapFromGlobal(QPointF(QCursor::pos())); // the mouse may have gone on
    qApp->installNativeEventFilter(this);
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
    // A virtual machine's mouse or a remote desktop's says where it is instead, perhaps in finer units. One desktop may
    // have both kinds.
    const auto isNear = [&](QPointF place) { return (step - place).manhattanLength() <= step.manhattanLength(); };
    if (!m_tellsSteps.contains(device))
        m_tellsSteps[device] = !isNear(m_widget->mapToGlobal(m_pointer)) && !isNear(QCursor::pos());
    m_isFree = m_tellsSteps[device];
    if (m_isFree)
        Go(step);
}

void FreePointer::Go(QPointF step)
{
    m_place += step;
    QCoreApplication::removePostedEvents(this); // a busy widget gets only the latest move
    QMetaObject::invokeMethod(this, &FreePointer::TellWidget, Qt::QueuedConnection);
}

void FreePointer::TellWidget()
{
    const QWidget* const dialog = QApplication::activeModalWidget(); // perhaps opened by the latest move
    if (!m_widget || (dialog && dialog != m_widget->window()))
        return;
    const Qt::MouseButtons down = QGuiApplication::mouseButtons() | Qt::LeftButton; // its release comes next
    QMouseEvent move(QEvent::MouseMove, m_place, m_widget->mapToGlobal(m_place), Qt::NoButton, down,
                     QGuiApplication::keyboardModifiers());
    QCoreApplication::sendEvent(m_widget, &move);
}

bool FreePointer::eventFilter(QObject*, QEvent* event)
{
    if (event->type() == QEvent::MouseButtonRelease)
        QCoreApplication::sendPostedEvents(this); // the latest move comes before it
    const auto* const move = event->type() == QEvent::MouseMove ? static_cast<QMouseEvent*>(event) : nullptr;
    if (!move || !move->spontaneous() || !(move->buttons() & Qt::LeftButton)) // a menu may have swallowed the release
        return false;
    const QPointF step = move->position() - std::exchange(m_pointer, move->position());
    if (!m_isFree)
        Go(step);
    return true;
}
