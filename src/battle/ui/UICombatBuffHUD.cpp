#include "battle/ui/UICombatBuffHUD.h"

#include "engine/Find.h"
#include "engine/Tween.h"
#include "engine/draw/Canvas.h"
#include "engine/draw/Sprites.h"
#include "engine/draw/TextBlock.h"
#include "engine/draw/Texture.h"

#include <algorithm>

namespace kelmor
{

std::vector<UICombatBuffHUD::Stack> UICombatBuffHUD::StacksOf(const std::vector<const UICombatBuffInfo*>& active)
{
    std::vector<Stack> stacks;
    for (const UICombatBuffInfo* buff : active) {
        auto* same = FindIn(stacks, buff->buffStat, [](const Stack& stack) { return stack.buff->buffStat; });
        if (!same)
            stacks.push_back({buff, 1});
        else
            *same = {buff, same->count + 1};
    }
    std::ranges::stable_sort(stacks, {}, [](const Stack& stack) { return std::pair(stack.buff->isDebuff, stack.buff->time); });
    return stacks;
}

void UICombatBuffHUD::SetBuff(const UICombatBuffInfo& buff, int count)
{
    const bool isNew = m_icon != buff.icon;
    if (!isNew && m_count == count && m_isDebuff == buff.isDebuff) return;
    if (isNew || count > m_count) {
        GetObject().SetLocalScale(Vec3(1.6f));
        Tweens::Scale(GetObject(), Vec3(1), {.seconds = 0.25, .ease = Ease::OutBack, .name = "Pop"});
    }
    m_icon = buff.icon;
    m_count = count;
    m_isDebuff = buff.isDebuff;
    Changed();
}

void UICombatBuffHUD::Draw(Canvas& canvas, const Rect& area) const
{
    const Color color = m_isDebuff ? theme::kBadDeep : theme::kGood;
    const Shape tile = Shape::Box(area, area.height * 0.25f);
    canvas.Fill(tile, Paint::Down({color.Mixed(theme::kNight, 0.55f), color.Mixed(theme::kNight, 0.8f)}));
    canvas.Outline(tile, color, 2);
    if (const TexturePtr picture = Atlas::Default()->Find(m_icon)) picture->Paint(canvas, area.Grown(-3));
    if (m_count < 2) return;
    const TextBlock number(
        std::to_string(m_count),
        {.size = area.height * 0.75f, .bold = true, .effect = TextEffect::Outline, .effectColor = theme::kNight},
        {.plain = true});
    number.Draw(canvas, {area.Right() - number.Size().x + 3, area.Bottom() - number.Size().y + 6});
}

} // namespace kelmor
