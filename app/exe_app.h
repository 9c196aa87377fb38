#pragma once

#include "app/command_line.h"
#include "app/player/exe_doc.h"
#include "platform/application.h"

class EditorDocument;

/// The program from its start to its end.
///
/// With a module block appended, or with --play, it is the player of that one module. Otherwise it is the editor.
class CEXEApp {
public:
    explicit CEXEApp(CommandLine commandLine) : m_commandLine(std::move(commandLine)) {}

    /// Answers the exit code.
    int Run();

private:
    CEXEDoc::Source InitInstance();
    void RunPlayer(CEXEDoc::Source source);
    void RunEditor(const CEXEDoc::Source& source);
    std::unique_ptr<EditorDocument> OpenInEditor(const CEXEDoc::Source& source) const;
    void LeavePreviewForLackOf(const char* what, const CEXEDoc::Source& source) const;
    void ReportFailure(const std::string& reason);

    CommandLine m_commandLine;
    bool m_isPlayer = false;
    Application m_application{Application::Display::IfThereIsOne};
};
