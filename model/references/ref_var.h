#pragma once

#include "platform/weak_ref.h"

#include <string>

class CInst;

/// A reference variable: a reference's own copy of the text of one edit in the module that it refers to.
class CRefVarString {
public:
    CRefVarString(WeakRef<const CInst> edit, std::string text) : m_edit(std::move(edit)), m_text(std::move(text)) {}

    bool StandsFor(const CInst& edit) const { return m_edit == &edit; }

    const std::string& GetValue() const { return m_text; }
    void SetValue(std::string text) { m_text = std::move(text); }

private:
    WeakRef<const CInst> m_edit;
    std::string m_text;
};
