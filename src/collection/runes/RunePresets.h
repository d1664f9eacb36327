#pragma once

#include "collection/runes/RuneCells.h"
#include "net/Pending.h"
#include "proto/collection.pb.h"
#include "ui/Dialog.h"

namespace kelmor
{

// Sets of runes that the player keeps for later, by their places from 1 on. The player manager has them, the server keeps them.
struct RunePresets
{
    static int Places();
    static bool CanUnlock();
    static Price UnlockPrice();
    static std::vector<proto::RunePreset> All();                              // one for each place, also for the empty ones
    static std::vector<proto::Rune> RunesOf(const proto::RunePreset& preset); // those that are still there, worn or not

    static void Save(int place, std::string_view hero);         // what he wears now
    static bool WouldReplace(int place, std::string_view hero); // another set would be lost
    // Whether he may wear these and no others. Runes that are bound to somebody else cost tickets: then the player is asked.
    static Outcome<bool> MayLoad(int place, std::string_view hero);
    // He does, as soon as the server has counted it; whoever else wears one gives it away.
    static void Load(int place, std::string_view hero);

    static void Saved(const proto::MsgSavePresetRuneRsp& answer);
    static void Renamed(const proto::MsgUpdatePresetRuneNameRsp& answer);
    static void Unlocked(const proto::MsgUnlockPresetRuneRsp& answer);
    static void Loaded(const proto::MsgLoadPresetRuneRsp& answer);
    inline static Event<> onChanged;
};

inline Message<int> SaveRunePreset_{"SaveRunePreset"}, LoadRunePreset_{"LoadRunePreset"}, RenameRunePreset_{"RenameRunePreset"};

class UIRunePresetItem : public Component
{
    COMPONENT(UIRunePresetItem)
    Ref<UILabel> slotName, powerChange; // of the hero who would wear them
    Rows<UIRuneListItem> slotItems;
    Ref<UIButton> btnRename, btnSave, btnLoad;
    bool Show(const proto::RunePreset& preset);

protected:
    void Created() override;

private:
    void Rename() { SendUp(RenameRunePreset_, m_place); }
    void Save() { SendUp(SaveRunePreset_, m_place); }
    void Load() { SendUp(LoadRunePreset_, m_place); }
    int m_place = 0;
};

struct UIRunePresetsInfo
{
    std::string hero;
};
class GameDialogRunePreset : public Dialog<UIRunePresetsInfo>
{
    COMPONENT(GameDialogRunePreset)
    Ref<UILabel> dialogTitle;
    Rows<UIRunePresetItem> runePresetGrid;
    Ref<UIButton> btnUnlock, btnClose;
    const std::string& Hero() const { return Info().hero; }

protected:
    void Created() override;
    void Fill(const UIRunePresetsInfo&) override { Refresh(); }

private:
    void Refresh();
    Process Save(int place);
    Process Load(int place);
    void LoadWanted(const int& place) { Load(place); }
    Process Rename(int place);
    void RenameWanted(const int& place) { Rename(place); }
    Process Unlock();
    Pending m_unlocking;
};

} // namespace kelmor
