#include "battle/army/TeamColor.h"

#include "assets/characters/CharacterDef.h"
#include "engine/Renderer.h"

namespace kelmor
{

static void Paint(Object& model, const Color& color)
{
    static const MaterialKey kTint{"_TintColor"};
    for (Renderer* renderer : model.GetAllBelow<Renderer>())
        if (renderer->GetObject().Tag() == "TeamIndicator") renderer->Override(kTint, color);
}

void SetTeamColor(Object& model, proto::Team team)
{
    Paint(model, team == proto::TEAM_FRIEND ? CharacterDef::PLAYER_TEAM_COLOR : CharacterDef::ENEMY_TEAM_COLOR);
}
void ClearTeamColor(Object& model) { Paint(model, kClear); }

} // namespace kelmor
