#pragma once

namespace kelmor
{

class Starts;
void RegisterAssets(Starts& starts);

} // namespace kelmor
