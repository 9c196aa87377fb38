#pragma once

#include <memory>

/// The toolkit and its event loop. The thread that makes the one Application is the user-interface thread.
class Application {
public:
    enum class Display {
        IfThereIsOne,
        None, ///< windows exist and are drawn, but in memory only
    };

    explicit Application(Display display);
    ~Application();

    /// Turns the event loop until Quit is called or the last window closes; answers the exit code.
    static int Run();
    static void Quit(int exitCode = 0);

    static bool HasDisplay();

private:
    struct Toolkit;
    std::unique_ptr<Toolkit> m_toolkit;
};
