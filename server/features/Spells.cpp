#include "collection/items/ItemRows.h"
#include "collection/spells/SpellLevels.h"
#include "collection/spells/SpellRows.h"
#include "engine/Find.h"
#include "proto/player.pb.h"
#include "server/Deeds.h"
#include "server/Handler.h"
#include "server/Random.h"
#include "server/Sheet.h"
#include "server/Time.h"
#include "server/features/Runes.h"

// Spells: brewed one after the other, kept ready, and used up by a battle.
namespace kelmor::practice
{

namespace
{

const ServerSheet<ResSpellInfo> spells{"SpellInfo", &DescribeSpell};
const ServerSheet<ResSpellGrowthInfo> growth{"SpellGrowthInfo", &DescribeSpellGrowth};
const ServerSheet<ItemDef> items{"ItemDef", &DescribeItem};
const ServerSetting<int> kSlots{"SpellInventorySlotCount", 3}, kQueue{"SpellPendingSlotCount", 2},
    kMinDivisor{"SpellMinLevelDivisor", 6}, kMaxDivisor{"SpellMaxLevelDivisor", 2};

bool IsBrewing(const SpellItemNetwork& spell) { return !spell.isComplete && spell.leftTime > 0; }

// The current stock. The account stores the time when a spell is ready; the client gets the remaining time.
MsgSpellRsp& Stock(Player& player)
{
    MsgSpellRsp& stock = player.Change<MSG_SPELL_RSP>();
    auto &here = stock.spellInventory, &queue = stock.spellPending;
    int begins = Now();
    const auto finish = [&](std::vector<SpellItemNetwork>& list) {
        for (SpellItemNetwork& spell : list) {
            if (!IsBrewing(spell) || spell.leftTime > Now()) continue;
            begins = spell.leftTime; // the next one didn't wait for the player
            spell.isComplete = true;
            spell.leftTime = 0;
            spell.level = ServerRandom(spell.minLevel, std::max<int>(spell.minLevel, spell.maxLevel) + 1);
        }
    };
    finish(queue);
    for (;;) {
        finish(here);
        while (static_cast<int>(here.size()) < kSlots && !queue.empty()) {
            here.push_back(std::move(queue.front()));
            queue.erase(queue.begin());
        }
        auto* next = FindIn(here, false, [](const SpellItemNetwork& spell) { return bool(spell.isComplete); });
        if (!next || std::ranges::any_of(here, &IsBrewing)) return stock;
        next->leftTime = begins + spells.Get(next->spellBookId).brewTime;
    }
}

void Tell(Player& player)
{
    MsgSpellRsp answer = Stock(player);
    for (SpellItemNetwork& spell : answer.spellInventory)
        spell.leftTime = spell.isComplete ? 0 : spell.leftTime > 0 ? std::max(spell.leftTime - Now(), 1) : -1;
    player.Send<MSG_SPELL_RSP>(std::move(answer));
}

// The index counts over both lists. If it belongs to another spell, refuses the request and returns null.
SpellItemNetwork* Find(Player& player, int index, const std::string& book)
{
    MsgSpellRsp& stock = Stock(player);
    auto place = static_cast<std::size_t>(index); // one below 0 is beyond both
    for (auto* list : {&stock.spellInventory, &stock.spellPending}) {
        if (place < list->size()) {
            SpellItemNetwork& spell = (*list)[place];
            if (spell.spellBookId == book) return &spell;
            break;
        }
        place -= list->size();
    }
    player.Refuse(SPELL_INDEX_NOT_FOUND);
    return nullptr;
}

void Remove(Player& player, const SpellItemNetwork& gone)
{
    MsgSpellRsp& stock = player.Change<MSG_SPELL_RSP>();
    for (auto* list : {&stock.spellInventory, &stock.spellPending})
        std::erase_if(*list, [&](const SpellItemNetwork& spell) { return &spell == &gone; });
}

int PriceOf(const SpellItemNetwork& spell)
{
    const ResSpellInfo& row = spells.Get(spell.spellBookId);
    return row.GetCompletePrice(spell.leftTime > 0 ? spell.leftTime - Now() : row.brewTime);
}

// An item or a rune; what it was worth in gold.
std::optional<int> TakeIngredient(Player& player, const std::string& id)
{
    const ItemDef* item = items.Find(id);
    if (!item) return TakeRune(player, id);
    if (item->tag.find("Ingredient") == std::string::npos || !player.Take({{.thing = GameItem, .count = 1, .key = id}}))
        return {};
    return item->value;
}

const Handler<MSG_SPELL_REQ> list = [](Player& player) { Tell(player); };

const Handler<MSG_SPELL_BREW_REQ> brew = [](Player& player, const MsgSpellBrewReq& request) {
    const ResSpellInfo* row = spells.Find(request.spellbook);
    if (!row || !player.Has({{.thing = GameItem, .count = 1, .key = row->id}})) return player.Refuse(SPELL_BOOK_NOT_FOUND);
    const MsgSpellRsp& stock = Stock(player);
    const bool isQueued = static_cast<int>(stock.spellInventory.size()) >= kSlots;
    if (isQueued && static_cast<int>(stock.spellPending.size()) >= kQueue) return player.Refuse(SPELL_INVENTORY_SLOT_FULL);

    const int level = player.Get<MSG_PLAYER_DATA_RSP>().level;
    const GameThingInfo cost = BrewCost(*row, level, items.Find(row->currency));
    if (!player.Has({cost})) return player.Refuse(SPELL_NOT_ENOUGH_CURRENCY_TO_BREW);
    const std::optional<int> worth = TakeIngredient(player, std::string(request.sacrifice.Get()));
    if (!worth) return player.Refuse(SPELL_NO_EXIST_SACRIFICE);
    player.Take({cost});
    const SpellLevels levels =
        SpellLevels::Of(level, *worth, growth.Get(row->id).maxLevel, {.minDivisor = kMinDivisor, .maxDivisor = kMaxDivisor});
    MsgSpellRsp& changed = player.Change<MSG_SPELL_RSP>();
    (isQueued ? changed.spellPending : changed.spellInventory)
        .push_back(
            {.spellBookId = row->id, .isComplete = false, .leftTime = -1, .minLevel = levels.min, .maxLevel = levels.max});
    Tell(player);
    Did(player, {.kind = GAME_EVENT_TYPE_TRAIN, .count = 1});
};

// Finishes a spell at once for gems, or all spells that are being brewed if the request names none.
const Handler<MSG_SPELL_COMPLETE_REQ> complete = [](Player& player, const MsgSpellCompleteReq& request) {
    std::vector<SpellItemNetwork*> wanted;
    MsgSpellRsp& stock = Stock(player);
    if (request.spellbook.empty()) {
        for (SpellItemNetwork& spell : stock.spellInventory) // spells that wait in the queue are completed for free
            if (!spell.isComplete) wanted.push_back(&spell);
    } else {
        SpellItemNetwork* spell = Find(player, request.index, request.spellbook);
        if (!spell) return;
        if (spell->isComplete) return player.Refuse(SPELL_ALREADY_COMPLETE);
        wanted.push_back(spell);
    }
    int price = 0;
    for (const SpellItemNetwork* spell : wanted) price += PriceOf(*spell);
    if (!player.Take({{.thing = GameGemCurrency, .count = price}})) return player.Refuse(SPELL_NOT_ENOUGH_GEM);
    for (SpellItemNetwork* spell : wanted) spell->leftTime = Now();
    Tell(player);
};

const Handler<MSG_SPELL_REMOVE_REQ> remove = [](Player& player, const MsgSpellRemoveReq& request) {
    const SpellItemNetwork* spell = Find(player, request.index, request.spellbook);
    if (!spell) return;
    Remove(player, *spell);
    Tell(player);
};

const Handler<MSG_SPELL_USE_REQ> use = [](Player& player, const MsgSpellUseReq& request) {
    const SpellItemNetwork* spell = Find(player, request.index, request.spellbook);
    if (!spell) return;
    if (!spell->isComplete) return player.Refuse(SPELL_USE_FAIL);
    Remove(player, *spell);
    Tell(player);
};

const Handler<MSG_FAVORITE_SPELL_REQ> favorite = [](Player& player, const MsgFavoriteSpellReq& request) {
    if (!spells.Find(request.spellId)) return player.Refuse(SET_FAVORITE_SPELL_NOT_EXIST);
    auto& marked = player.Change<MSG_FAVORITE_SPELL_RSP>().spells.Make().spells;
    std::erase(marked, std::string(request.spellId));
    if (request.favorite) marked.push_back(request.spellId);
    player.Send<MSG_FAVORITE_SPELL_RSP>(player.Get<MSG_FAVORITE_SPELL_RSP>());
};

} // namespace

} // namespace kelmor::practice
