#include "SourceFolder.h"
#include "app/CastPictures.h"
#include "config/SheetSource.h"
#include "engine/Engine.h"
#include "engine/Log.h"
#include "engine/Resources.h"
#include "engine/draw/Fonts.h"
#include "support/Bench.h"

using namespace kelmor;

int main()
{
    SetResourceFolder(SourceFolder("data"));
    SetSheetSource(std::make_shared<FolderSheets>(SourceFolder("data/sheets")));
    Engine::Begin();
    Fonts::Load();
    if (const char* pictures = std::getenv("KELMOR_PICTURES")) DrawCast(pictures);
    return Verdict();
}
