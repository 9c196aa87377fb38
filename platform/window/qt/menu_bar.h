#pragma once

#include "platform/window/menu.h"

#include <QLabel>
#include <QMenuBar>

/// A window's menus, with a few words of status at their far end where there is room.
class MenuBar : public QMenuBar {
public:
    explicit MenuBar(QWidget* parent);

    void SetMenus(std::vector<Menu> menus);
    void SetStatus(const std::string& text);

private:
    void resizeEvent(QResizeEvent* event) override;
    void PlaceStatus();

    QLabel m_status;
};
