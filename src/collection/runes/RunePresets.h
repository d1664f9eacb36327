#pragma once

#include "collection/runes/RuneCells.h"
#include "net/Pending.h"
#include "proto/collection.pb.h"
#include "ui/Dialog.h"

namespace kelmor
{

// Combinations of runes that the player has saved, by place, counted from 1. PlayerMgr holds them, and the server stores them.
struct RunePresets
{
    static int Places();
    static bool CanUnlock();
    static Price UnlockPrice();
    static std::vector<proto::RunePreset> All();                              // one for each place, also for empty places
    static std::vector<proto::Rune> RunesOf(const proto::RunePreset& preset); // the runes that still exist, worn or not

    static Text NameOf(const proto::RunePreset& preset);
    // What the player would lose with these runes: `why`, if it isn't empty, and a saved set that contains one of them.
    static Text LostWith(const std::vector<int>& runes, const Text& why);

    static void Save(int place, std::string_view hero);         // saves the hero's current runes
    static bool WouldReplace(int place, std::string_view hero); // whether a different combination would be overwritten
    // Whether the hero can wear exactly these runes. If some are bound to other heroes, this costs tickets and the player is
    // asked.
    static Outcome<bool> MayLoad(int place, std::string_view hero);
    // A question to the player if other heroes wear some of the set's runes; otherwise empty.
    static Text TakenFrom(int place, std::string_view hero);
    // Puts them on when the server has confirmed it. Other heroes lose the runes that are among them.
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
    Ref<UILabel> slotName, powerChange; // `powerChange`: of the hero, if the runes are put on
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
