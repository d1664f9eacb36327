#pragma once

#include "engine/ui/UIWidget.h"

#include <string>

// "Something new here": a red dot on a button, a tab or a row.
//     game.notices.Add("Mail", &MailMgr::HasNews);                   the feature tells whether there is
//     game.notices.Add("Menu");  game.notices.Add("Quests", &QuestMgr::HasNews, "Menu");       a parent shows when a child does
//     type.Part<&Self::buttonMail>(ShowsNotice("Mail"));             the screen tells where
// Asked when the feature says Notices::Touch("Mail"), else every 3 s while it can be seen, never in each frame.
namespace kelmor
{

class Notices
{
public:
    void Add(std::string name, bool (*has)() = nullptr, std::string parent = {});
    static bool Has(const std::string& name); // as last asked; false for one that nobody added
    static void Touch(const std::string& name);
    static constexpr double kInterval = 3;
};

// The dot. It lies on the upper right corner of the widget that it belongs to.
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
