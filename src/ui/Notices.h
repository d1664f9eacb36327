#pragma once

#include "engine/ui/UIWidget.h"

#include <string>

// Red dots on buttons, tabs and rows that mark something new.
//     game.notices.Add("Mail", &MailMgr::HasNews);                   whether there is something new
//     game.notices.Add("Menu");                                      a parent: marked if one of its children is
//     game.notices.Add("Quests", &QuestMgr::HasNews, "Menu");
//     type.Part<&Self::buttonMail>(ShowsNotice("Mail"));             on the screen
// The function is called after Notices::Touch("Mail"), and every 3 seconds while the dot's widget is visible.
namespace kelmor
{

class Notices
{
public:
    void Add(std::string name, bool (*has)() = nullptr, std::string parent = {});
    static bool Has(const std::string& name); // the latest result; false if the name is unknown
    static void Touch(const std::string& name);
    static constexpr double kInterval = 3;
};

// The red dot, in the upper right corner of its widget.
class UINotice : public UIWidget
{
    PLAIN_COMPONENT(UINotice)
    UINotice();
    void Watch(std::string name);
    bool Shows() const { return m_shows; }

protected:
    void Enabled() override;
    void Disabled() override;

private:
    void Ask();
    void Draw(Canvas& canvas, const Rect& area) const override;
    std::string m_notice;
    bool m_shows = false;
};

struct ShowsNotice
{
    std::string name;
    explicit ShowsNotice(std::string name) : name(std::move(name)) {}
    void operator()(Component&, UIWidget& widget) const { On(widget, name); }
    static void On(UIWidget& widget, const std::string& name);
};

} // namespace kelmor
