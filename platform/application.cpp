#include "platform/application.h"

#include "platform/window/qt/dark_style.h"
#include "platform/window/qt/held_keys.h"

#include <QApplication>
#include <QLoggingCategory>

#include <clocale>

struct Application::Toolkit {
    // The program reads its own command line; the toolkit only learns the name.
    char name[11] = "velomander";
    char* arguments[2] = {name, nullptr};
    int count = 1;
    QApplication application{count, arguments};
    HeldKeys heldKeys;
};

Application::Application(Display display)
{
    // X11 first, also under Wayland: a knob that is dragged moves the pointer, which only X11 allows.
    // Where no display answers, the toolkit goes on to the next name in the list.
    const bool tryDisplay = display == Display::IfThereIsOne && !qEnvironmentVariableIsEmpty("DISPLAY");
    qputenv("QT_QPA_PLATFORM", tryDisplay ? "xcb;offscreen" : "offscreen");

    // What the toolkit misses as it starts, a display or a desktop session, is for the program to say or to do without.
    QLoggingCategory::setFilterRules("*.info=false\n*.warning=false");
    m_toolkit = std::make_unique<Toolkit>();
    QLoggingCategory::setFilterRules({});
    UseDarkStyle();

    // The toolkit has just adopted the user's locale, and "0,5" is no number in a file or an assembler text.
    std::setlocale(LC_NUMERIC, "C");
}

Application::~Application() = default;

int Application::Run()
{
    return QApplication::exec();
}

void Application::Quit(int exitCode)
{
    QApplication::exit(exitCode);
}

bool Application::HasDisplay()
{
    return qApp && QApplication::platformName() != "offscreen";
}
