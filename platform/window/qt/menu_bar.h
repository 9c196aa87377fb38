#pragma once

#include "platform/window/menu.h"

#include <QLabel>
#include <QMenuBar>

/// A window's menus, with a few words of status at their far end.
class MenuBar : public QMenuBar {
public:
    explicit MenuBar(QWidget* parent);

    void SetMenus(std::vector<Menu> menus);
    void SetStatus(const std::string& text);

private:
    QLabel m_status;
};
