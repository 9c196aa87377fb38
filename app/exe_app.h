#pragma once

#include "app/command_line.h"
#include "app/exe_doc.h"
#include "platform/application.h"

/// The program from its start to its end.
///
/// With a module block appended, or with --play, it is the player of that one module. Otherwise it is the editor.
class CEXEApp {
public:
    explicit CEXEApp(CommandLine commandLine) : m_commandLine(std::move(commandLine)) {}

    /// Answers the exit code.
    int Run();

private:
    CEXEDoc::Source InitInstance() const;
    void RunWindow(CEXEDoc::Source source);
    void ReportFailure(const std::string& reason);

    CommandLine m_commandLine;
    Application m_application{Application::Display::IfThereIsOne};
};
