#pragma once

#include "editor/window/editor_wnd.h"
#include "support/dice.h"
#include "support/fixtures.h"

#include <functional>

/// What a user has: pictures, and SFZ files with their samples. One of them names a sample that isn't there.
class UserFolder : public ScratchFolder {
public:
    static constexpr const char *kInstruments[] = {"organ.sfz", "split.sfz", "damaged.sfz"},
                                *kPictures[] = {"sky.png", "wood.png"};
    UserFolder();
};

/// Plays at random with what is open in the editor: on its panels, in its text boxes and dialogs, and on a keyboard.
class Hand : Dice {
public:
    /// `wait` lets a moment pass.
    Hand(EditorWnd& window, const UserFolder& folder, std::function<void()> wait, unsigned seed)
        : Dice(seed), m_window(window), m_folder(folder), m_wait(std::move(wait))
    {
        m_window.Modifier().MarkSaved(); // it undoes nothing that was done before
    }

    /// Answers what it has done.
    std::string Act();

private:
    CInstCustom& Root() const { return m_window.Synth().Root(); }

    std::string PlayNote();
    std::string ChooseProgram();
    std::string UndoOwn();
    std::string DragOn(CInstCustom& module);
    std::string DragOnSomeModule();
    std::string TypeIntoControl();
    std::string AnswerDialog();
    std::string UsePresetFile();
    std::string HangPicture();

    CInst& PlaceFile(CInstCustom& module, Kind kind, const std::string& path);
    void Press(CInst& inst, int in);

    EditorWnd& m_window;
    const UserFolder& m_folder;
    std::function<void()> m_wait;
};
