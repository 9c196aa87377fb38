#include "platform/window/qt/free_pointer.h"

#include <QApplication>
#include <QMouseEvent>

#include <xcb/xinput.h>

namespace {

/// Others say where they are, as a virtual machine's mouse does.
bool SaysHowFar(const xcb_input_xi_device_info_t& device)
{
    if (device.type != XCB_INPUT_DEVICE_TYPE_SLAVE_POINTER)
        return false;
    auto part = xcb_input_xi_device_info_classes_iterator(&device);
    while (part.rem && part.data->type != XCB_INPUT_DEVICE_CLASS_TYPE_VALUATOR)
        xcb_input_device_class_next(&part);
    return part.rem &&
           reinterpret_cast<const xcb_input_valuator_class_t*>(part.data)->mode == XCB_INPUT_VALUATOR_MODE_RELATIVE;
}

/// Has the X server tell these events of each mouse that says how far it goes.
void Listen(uint32_t events)
{
    const auto* x11 = qGuiApp->nativeInterface<QNativeInterface::QX11Application>();
    xcb_connection_t* const server = x11 ? x11->connection() : nullptr;
    if (!server || !xcb_get_extension_data(server, &xcb_input_id)->present)
        return;
    const auto question = xcb_input_xi_query_device(server, XCB_INPUT_DEVICE_ALL);
    auto* const devices = xcb_input_xi_query_device_reply(server, question, nullptr);
    if (!devices)
        return;
    const xcb_window_t root = xcb_setup_roots_iterator(xcb_get_setup(server)).data->root;
    auto device = xcb_input_xi_query_device_infos_iterator(devices);
    for (; device.rem; xcb_input_xi_device_info_next(&device)) {
        const struct {
            xcb_input_event_mask_t head;
            uint32_t events;
        } choice{{device.data->deviceid, 1}, events};
        if (SaysHowFar(*device.data))
            xcb_input_xi_select_events(server, root, 1, &choice.head);
    }
    std::free(devices);
}

} // namespace

FreePointer::FreePointer(QPoint press) : m_widget(QApplication::widgetAt(press)), m_located(press)
{
    Listen(XCB_INPUT_XI_EVENT_MASK_RAW_MOTION);
    m_mouse = QCursor::pos();
    qApp->installNativeEventFilter(this);
}

FreePointer::~FreePointer()
{
    Listen(0);
}

QPoint FreePointer::Locate(QPoint real)
{
    m_isNews = false;
    m_located = m_followsMouse.value_or(false) ? m_mouse.toPoint() : real;
    return m_located + m_shift;
}

void FreePointer::MoveTo(QPoint place)
{
    m_shift = place - m_located;
}

bool FreePointer::nativeEventFilter(const QByteArray&, void* message, qintptr*)
{
    const auto& event = *static_cast<const xcb_input_raw_motion_event_t*>(message);
    if (event.response_type != XCB_GE_GENERIC)
        return false;
    // A busy program gets to the release later, and the mouse goes on.
    m_isReleased |= event.event_type == XCB_INPUT_BUTTON_RELEASE && event.detail == XCB_BUTTON_INDEX_1;
    if (event.event_type != XCB_INPUT_RAW_MOTION || m_isReleased || !m_widget)
        return false;

    const uint32_t axes = *xcb_input_raw_button_press_valuator_mask(&event);
    const xcb_input_fp3232_t* way = xcb_input_raw_button_press_axisvalues(&event);
    QPointF step;
    for (const auto& [axis, coordinate] : {std::pair(1, &step.rx()), {2, &step.ry()}}) {
        if (axes & axis) {
            *coordinate = (way->integral + way->frac / 0x1p32) / m_widget->devicePixelRatioF();
            ++way;
        }
    }
    if (step.isNull()) // the wheel
        return false;
    // A remote desktop's mouse claims to say how far it goes, but says where to: that is near where it was.
    if (!m_followsMouse)
        m_followsMouse = step.manhattanLength() < (step - m_mouse).manhattanLength();
    if (!*m_followsMouse)
        return false;
    m_mouse += step;
    if (!std::exchange(m_isNews, true))
        QMetaObject::invokeMethod(this, &FreePointer::TellWidget, Qt::QueuedConnection);
    return false;
}

void FreePointer::TellWidget()
{
    if (!m_isNews || !m_widget)
        return;
    QMouseEvent move(QEvent::MouseMove, {}, m_mouse, Qt::NoButton, QGuiApplication::mouseButtons(),
                     QGuiApplication::keyboardModifiers());
    QCoreApplication::sendEvent(m_widget, &move);
}
