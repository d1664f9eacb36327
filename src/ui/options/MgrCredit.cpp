#include "ui/options/MgrCredit.h"

#include "core/Nodes.h"
#include "net/Send.h"
#include "proto/player.pb.h"

namespace kelmor
{

void MgrCredit::Describe(Type<Self>& type)
{
    type.Button<&Self::backBtn>(&Self::Close);
    type.Part<&Self::backBtn>([](Self&, UIButton& button) { button.TakeBackKey(); });
}

// The page below shows what the player has done; it may have changed.
void MgrCredit::Close()
{
    SwitchOut();
    Send<proto::MSG_PLAYER_BEHAVIOUR_INFO_REQ>();
}

} // namespace kelmor
