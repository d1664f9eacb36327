#pragma once

#include "proto/shared.pb.h"

namespace kelmor
{

class Object;

// Colours the parts of a model that mark its side.
void SetTeamColor(Object& model, proto::Team team);
void ClearTeamColor(Object& model);

} // namespace kelmor
