/// Synchronised modules are copies that stay alike: whatever is edited in one is edited in all.
#pragma once

#include "model/contents/contents_look.h"
#include "model/module/module.h"

using Selection = ContentsLook::Selection;

/// A module in which an edit is made, and the way from the things that the user picked to those that stand for them
/// here. It goes by their places, so the user's own module must be edited last. Throws Refusal where there is none.
class Twin {
public:
    Twin(CInstCustom& original, CInstCustom& copy) : m_original(&original), m_copy(&copy) {}

    CInstCustom& Module() const { return *m_copy; }

    CInst& operator()(CInst& inst) const;
    CInstInput* operator()(const CInstInput& input) const;
    CInstOutput* operator()(const CInstOutput& output) const;
    CLink& operator()(const CLink& link) const;
    Selection operator()(const Selection& selection) const;

private:
    CInstCustom* m_original;
    CInstCustom* m_copy;
};

/// The module's copies, and its counterparts in the copies of the modules around it; then the module itself. A copy
/// whose structure has come to differ leaves its group.
std::vector<Twin> FindTwins(CInstCustom& module);

/// A module can't be kept alike with one that it lies within, nor hold a copy of one: the pasted modules that would
/// give up their ids.
void KeepOutOfItself(CInstCustom& pasted);
