#include "social/Credits.h"

#include "config/Configurations.h"
#include "config/SheetTable.h"
#include "engine/Tween.h"
#include "engine/ui/UIArrangement.h"
#include "engine/ui/UIRoot.h"

namespace kelmor
{
namespace
{
const Setting<float> kPlayTime{"CreditListPlayTime", 15};

SheetTable<ResCreditInfo> s_lines{"CreditInfo",
                                  [](Columns<ResCreditInfo>& column) {
                                      column("Title", &ResCreditInfo::itemTitle);
                                      column("Team", &ResCreditInfo::itemTeam);
                                      column("Begin", &ResCreditInfo::isBegin);
                                      column("End", &ResCreditInfo::isEnd);
                                      column("Normal", &ResCreditInfo::isNormal);
                                  },
                                  {.tab = "Credit"}};
} // namespace

void UICreditItem::Describe(Type<Self>& type)
{
    type.Parts<&Self::beginLabel, &Self::titleLabel, &Self::teamLabel, &Self::endLanbel>();
    type.Fields<&Self::maginY>();
}

void UICreditItem::SetContent(const ResCreditInfo& line)
{
    const auto show = [](UILabel& label, bool isShown, const Text& text) {
        label.GetObject().SetActive(isShown);
        label.SetText(text);
    };
    show(*beginLabel, line.isBegin, line.itemTitle);
    show(*endLanbel, line.isEnd, line.itemTitle);
    show(*titleLabel, line.isNormal, line.itemTitle);
    show(*teamLabel, line.isNormal, Text::Plain(line.itemTeam));
}

float UICreditItem::GetHeight() const
{
    float height = maginY;
    for (const Ref<UILabel>& label : {beginLabel, titleLabel, teamLabel, endLanbel})
        if (label->GetObject().IsActiveSelf()) height += label->Height();
    return height;
}

void CreditMoveAuto::Describe(Type<Self>& type)
{
    type.Parts<&Self::grid>();
    type.Fields<&Self::spaceY>();
}

int CreditMoveAuto::CreateCreditItems(const std::vector<ResCreditInfo>& lines)
{
    float y = 0;
    for (const ResCreditInfo& line : lines) {
        Object* made = MakeUI("", TypeOf<UICreditItem>(), grid->GetObject(), UIForm::Cell);
        auto& item = *made->Get<UICreditItem>();
        item.SetContent(line);
        made->SetLocalPosition({0, y, 0});
        made->SetActive(true);
        y -= item.GetHeight() + spaceY;
    }
    return static_cast<int>(-y);
}

void CreditMoveAuto::Enabled()
{
    const int height = CreateCreditItems(s_lines.Rows());
    const UIRoot* root = UIRoot::Above(GetObject());
    const float screen = root ? root->ActiveHeight() : 1080;
    Object& roll = grid->GetObject();
    roll.SetLocalPosition({0, -screen / 2, 0});
    Tweens::Move(roll, {0, screen / 2 + static_cast<float>(height), 0},
                 {.seconds = kPlayTime, .ease = Ease::Linear, .name = "credits"})
        .OnEnd(*this, &Self::PlayEnd);
}

void CreditMoveAuto::Disabled()
{
    Tweens::Stop(grid->GetObject(), "credits");
    grid->GetObject().ClearChildren();
}

} // namespace kelmor
