#pragma once

#include "platform/application.h"
#include "platform/widgets/qt/keep_above.h"
#include "platform/window/window.h"

#include <QDialog>
#include <QPointer>

/// Owns a dialog, unless its parent takes it along first.
template <class Dialog>
struct Owned : QPointer<Dialog> {
    explicit Owned(Window* parent) : QPointer<Dialog>(new Dialog(parent ? parent->GetSurface().window() : nullptr))
    {
        if (parent)
            KeepAbove(**this, parent->GetSurface());
    }
    ~Owned() { delete this->data(); }
    Owned(const Owned&) = delete;

    bool IsAccepted() const { return Application::HasDisplay() && (*this)->exec() == QDialog::Accepted && *this; }
};
