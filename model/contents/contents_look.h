#pragma once

#include "model/wiring/link.h"
#include "platform/files/settings.h"

/// How the schematic inside a module is to be drawn.
struct ContentsLook {
    struct Selection {
        InstList insts;
        LinkList links;
    };
    enum class Links { Hidden, Below, OnTop };

    const Selection* only = nullptr; ///< else everything
    Links links = GetAppSettings().linksOnTop ? Links::OnTop : Links::Below;
    CLink::Paper paper = CLink::Paper::Usual;
};
