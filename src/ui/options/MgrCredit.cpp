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

// Updates the statistics on the page below.
void MgrCredit::Close()
{
    SwitchOut();
    Send<proto::MSG_PLAYER_BEHAVIOUR_INFO_REQ>();
}

} // namespace kelmor
