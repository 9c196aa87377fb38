#pragma once

#include "app/editor_document.h"
#include "editor/window/editor_wnd.h"
#include "platform/widgets/dialogs.h"
#include "platform/widgets/handbook_window.h"

/// A base only so that the document is made before the window, and outlives it.
struct DocumentHolder {
    std::unique_ptr<EditorDocument> m_document;
};

/// The editor as an application: its window with a document in it, a title, and the menus. It never drops unsaved work
/// without asking.
class EditorFrame final : DocumentHolder, public EditorWnd {
public:
    explicit EditorFrame(std::unique_ptr<EditorDocument> document);

    /// Asks what is to become of work that earlier programs have left unsaved. Answers whether it is the document now.
    bool OfferRecovery();
    /// Once the window is on the screen.
    void StartDocument();
    std::string GetDocumentName() const override { return m_document->GetName(); }
    bool CanClose() override;

private:
    Commands MakeFileCommands();
    Commands MakeHelpCommands();
    std::vector<Menu> MakeMenus();
    Commands GetKeyCommands() override;
    void OnActed() override;
    void ShowStatus();

    bool MayDiscard();
    void Replace(std::unique_ptr<EditorDocument> document);
    void Wake();
    using Opening = EditorDocument::Opening;
    void Open(std::optional<std::string> path, Opening opening = Opening::Itself);
    bool Save();
    bool SaveAs(std::optional<std::string> path);
    std::optional<std::string> ChoosePath(FileChoice::Purpose purpose);

    std::optional<HandbookWindow> m_handbook; ///< once it was asked for
    Timer m_statusTimer{[this] { ShowStatus(); }};
};
