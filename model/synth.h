#pragma once

#include "model/synth_service.h"
#include "platform/drawing/geometry.h"
#include "platform/scope.h"
#include "platform/threads/lock.h"
#include "platform/weak_ref.h"

#include <atomic>
#include <memory>
#include <string>
#include <vector>

class CInst;
class CInstCustom;
class CInstReference;
class ComponentFactory;
class Region;
class SchematicView;

/// The version of the records that this program writes. It reads all earlier ones.
constexpr int GetSchematicVersion()
{
    return 104;
}

/// The engine root of one schematic: it owns the root module, and is what all its components have in common.
class CSynth {
public:
    static constexpr int kDefaultSampleRate = 44'100;

    enum class Role {
        Editor,
        AtRest, ///< The editor's too, but its streams, and so its machine code, don't run, and no plug-in is loaded.
        Player, ///< One finished schematic, as a program of its own or in a host. It shows panels, and no boxes.
    };

    explicit CSynth(const ComponentFactory& factory, Role role = Role::Editor);
    ~CSynth();

    CInstCustom& Root() const { return *m_root; }
    const ComponentFactory& Factory() const { return m_factory; }
    bool IsPlayer() const { return m_role == Role::Player; }
    bool IsAtRest() const { return m_role == Role::AtRest; }

    /// This schematic's one T, a SynthService. It outlives every component.
    template <class T>
    T& Service()
    {
        if (T* service = FindService<T>())
            return *service;
        auto made = std::make_unique<T>(*this);
        return static_cast<T&>(*m_services.emplace_back(&kServiceKey<T>, std::move(made)).second);
    }

    /// Null before its first need.
    template <class T>
    T* FindService() const
    {
        for (const auto& [key, service] : m_services)
            if (key == &kServiceKey<T>)
                return static_cast<T*>(service.get());
        return nullptr;
    }

    // Events

    /// An even number, so never -1, which stands for none.
    int NewTriggerId() { return m_lastTriggerId += 2; }

    /// Held while a value from outside is delivered, such as a MIDI message: redraws then wait for the next tick.
    ScopedValue<bool> Automating() { return {m_automating, true}; }
    bool IsAutomating() const { return m_automating; }

    /// Held while links are made anew that carry what they carried before: they then don't count as triggers.
    ScopedValue<bool> Rewiring(bool on = true) { return {m_rewiring, on}; }
    bool IsRewiring() const { return m_rewiring; }

    // Sound

    /// Guards the running code and its data. The audio thread takes the audio lock, then this one, and nothing else.
    RecursiveLock& EngineLock() { return m_engineLock; }
    /// Held while a note is on its way to all its layers. The audio thread waits for that, but not long.
    RecursiveLock& AudioLock() { return m_audioLock; }

    float GetSampleRate() const { return m_sampleRate; }
    /// Tells every component.
    void SetSampleRate(int rate);

    /// Compiles the streams again. Those that haven't changed play on. Does nothing while the schematic is loading or
    /// closing.
    void Compile();
    /// The same, but the sound starts from the beginning.
    void ResetVoices();
    /// Whether the latest compile was asked for while the schematic was loading.
    bool OwesCompile() const { return m_owesCompile; }
    /// Between taking a component out and destroying it: the engine lets go of it.
    void AnnounceDeletion();

    // Loading and saving

    /// Held from before the first record is read until RunAfterLoadQueue has returned.
    ScopedValue<bool> Loading(bool on = true) { return {m_loading, on}; }
    bool IsLoading() const { return m_loading; }
    void QueueAfterLoad(CInst& inst);
    void RunAfterLoadQueue();
    void FireAfterLoad();

    bool IsClosing() const { return m_closing; }
    bool IsModified() const { return m_modified; }
    void SetModified(bool modified) { m_modified = modified, CountEdit(); }
    /// The number grows with all that the user does, also in the middle of typing.
    void CountEdit() { ++m_edits; }
    int GetEditCount() const { return m_edits; }

    void SetFilePath(std::string path) { m_filePath = std::move(path); }
    /// Where relative file names start.
    std::string GetSchematicFolder() const;

    /// An id that no module has yet, for copies that the editor keeps alike; 0 when all are taken.
    int NewInstanceId();

    // The window

    SchematicView* GetView() const { return m_view; }
    void SetView(SchematicView* view) { m_view = view; }

    /// The module whose schematic the window shows.
    CInstCustom& GetCurrentModule() const;
    void SetCurrentModule(CInstCustom& module);
    /// Shows a reference's module, with the reference's texts in its edits, until the window is back at the root.
    void OpenModule(CInstReference& reference);
    CInstReference* GetCurrentReference() const { return m_currentReference.Get(); }

    /// Modules then draw their panels and bodies, and nothing else is drawn. A player always does so.
    bool ShowsPanelsOnly() const { return m_frontPanelView || IsPlayer(); }
    void SetFrontPanelView(bool on) { m_frontPanelView = on; }
    /// Held for a painting in which no panel has changed: each module shows the picture that it made last.
    ScopedValue<bool> KeepingPanelPictures() { return {m_keepPanelPictures, true}; }
    bool KeepsPanelPictures() const { return m_keepPanelPictures; }

    /// While one of these is held, nothing is redrawn.
    ScopedValue<bool> Busy() { return {m_busy, true}; }
    bool IsBusy() const { return m_busy; }

    void Redraw();
    void Redraw(const CInst& inst);
    void Redraw(const Rect& pixels);
    /// The region is in grid squares from the module's position.
    void RedrawRegion(const CInstCustom& module, const Region& region);

private:
    /// Only its address counts: it is another one for each class.
    template <class T>
    static inline char kServiceKey;

    void TellServices(void (SynthService::*notice)());
    SchematicView* ViewToRedraw() const { return m_busy ? nullptr : m_view; }

    const ComponentFactory& m_factory;
    const Role m_role;
    RecursiveLock m_engineLock, m_audioLock;
    std::vector<std::pair<const void*, std::unique_ptr<SynthService>>> m_services;

    int m_lastTriggerId = 0x7fffffc0; ///< ids soon wrap, so that tests meet what doesn't expect it
    int m_lastInstanceId = 0;
    std::atomic<int> m_sampleRate = kDefaultSampleRate; ///< the audio thread reads it too
    bool m_automating = false;
    bool m_rewiring = false;
    bool m_busy = false;
    bool m_frontPanelView = false;
    bool m_keepPanelPictures = false;
    bool m_loading = false;
    bool m_owesCompile = false;
    bool m_closing = false;
    bool m_modified = false;
    int m_edits = 0;

    std::string m_filePath;
    std::vector<WeakRef<CInst>> m_afterLoadQueue;
    SchematicView* m_view = nullptr;
    WeakRef<CInstCustom> m_currentModule;
    WeakRef<CInstReference> m_currentReference;

    std::unique_ptr<CInstCustom> m_root; ///< last, since its components use all the rest
};
