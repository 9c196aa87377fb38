#pragma once

#include "model/host.h"
#include "model/inst.h"

/// Null for a kind whose help is the same in the studio as anywhere.
const char* FindStudioHelp(Kind kind);

template <class Base>
class HelpsInStudio : public Base {
public:
    using Base::Base;

    std::string GetHelp() const override
    {
        const char* help = IsHostStudioMode() ? FindStudioHelp(this->GetKind()) : nullptr;
        return help ? help : Base::GetHelp();
    }
};
