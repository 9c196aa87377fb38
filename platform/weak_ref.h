#pragma once

#include <memory>

/// The base of things that others point at without owning them, and that may go first. For one thread only.
class Watchable {
public:
    Watchable() = default;
    Watchable(const Watchable&) = delete;
    Watchable& operator=(const Watchable&) = delete;

private:
    template <class>
    friend class WeakRef;

    /// Made for the first watcher: most things never get one.
    mutable std::shared_ptr<bool> m_alive;
};

/// A pointer that reads as null once its target is destroyed.
template <class T>
class WeakRef {
public:
    WeakRef() = default;
    WeakRef(T* target) : m_target(target)
    {
        if (!target)
            return;
        auto& alive = static_cast<const Watchable*>(target)->m_alive;
        if (!alive)
            alive = std::make_shared<bool>();
        m_alive = alive;
    }

    T* Get() const { return m_alive.expired() ? nullptr : m_target; }
    T* operator->() const { return Get(); }
    explicit operator bool() const { return Get() != nullptr; }
    bool operator==(const T* other) const { return Get() == other; }

private:
    T* m_target = nullptr;
    std::weak_ptr<bool> m_alive;
};
