#include "core/Refuse.h"

#include "core/AppUpdate.h"

namespace kelmor
{

using namespace proto;

namespace
{
bool HasBox(ErrorCode code)
{
    switch (code) {
    case NOT_ENOUGH_FOOD:
    case NOT_ENOUGH_SPACE:
    case ALLIANCE_ALREADY_EXIST:
    case ALLIANCE_CANT_FIND:
    case ALLIANCE_LEADER_CANT_QUIT:
    case ALLIANCE_FULLED:
    case ALLIANCE_APPLICATION_FULLED:
    case ALLIANCE_RAIDS_NOT_STARTED:
        return true;
    default:
        return false;
    }
}
} // namespace

Text ErrorText(ErrorCode code)
{
    return code == ALLIANCE_ALREADY_EXIST ? "ERROR/ALLIANCE_CREATE_NAME_IS_EXIST" : Text("ERROR/" + EnumName(code));
}

void Refuse(ErrorCode code)
{
    if (code == NONE) return;
    if (code == REQUIRE_UPDATE)
        AppUpdate::Instance().AskToUpdate();
    else if (HasBox(code))
        Notice({}, ErrorText(code));
    else
        Toast(ErrorText(code), MessageType::Error);
}

} // namespace kelmor
