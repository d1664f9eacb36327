#include "collection/spells/SpellsProvider.h"

#include "collection/runes/RunePresets.h"
#include "collection/runes/RuneSnapshot.h"
#include "collection/runes/RuneViews.h"
#include "collection/units/Favourites.h"
#include "collection/units/Ordered.h"
#include "config/Configurations.h"
#include "core/Ask.h"
#include "core/Happenings.h"
#include "engine/Engine.h"
#include "engine/Log.h"
#include "engine/Numbers.h"
#include "net/PlayerMessage.h"
#include "player/PayWhile.h"
#include "player/Player.h"

namespace kelmor
{
using namespace proto;

namespace
{
const Setting<int> kMinDivisor{"SpellMinLevelDivisor", 6}, kMaxDivisor{"SpellMaxLevelDivisor", 2};
constexpr int kRareIngredient = 4;
} // namespace

SpellInventory& SpellsProvider::Stock() { return Me().Get<SpellInventory>(); }

bool SpellsProvider::HasSpellBook()
{
    return std::ranges::any_of(MgrResSpellInfo::GetSpellInfos(),
                               [&](const ResSpellInfo& spell) { return Me().ItemCount(spell.id) > 0; });
}

// ---- books

std::vector<UISpellBook> SpellsProvider::SpellBookList() const
{
    std::vector<UISpellBook> books;
    for (const auto& [name, item] : Me().Items()) {
        const ItemDef* def = ItemMgr::GetInfo(name);
        if (!def)
            LogWarning("player with invalid item id={}", name);
        else if (def->IsSpell() && MgrResSpellInfo::GetSpellInfo(name))
            books.push_back({def, item.number, FavoriteSpellMgr::HasFavoriteSpell(name)});
    }
    return Ordered(std::move(books),
                   [](const UISpellBook& book) { return std::tuple(!book.isFavorite, -book.itemDef->colorRank); });
}

// ---- ingredients

std::vector<UISacrifice> SpellsProvider::Sacrifices() const
{
    std::vector<UISacrifice> list;
    for (const auto& [name, item] : Me().Items()) {
        const ItemDef* def = ItemMgr::GetInfo(name);
        if (def && item.number > 0 && def->tag.find("Ingredient") != std::string::npos)
            list.push_back({ThingOf(GameItem, item.number, name), def->value, def->colorRank >= kRareIngredient});
    }
    for (const auto& [id, rune] : Me().RuneBag()) {
        Thing thing = ThingOf(GameThingInfo{.thing = GameRune, .count = 1, .rune = rune});
        thing.id = std::to_string(id);
        list.push_back(
            {std::move(thing), RuneMgr::GetSellPrice(rune.star, rune.colorRank), RuneSnapshot::IsHighLevelRune(rune)});
    }
    return Ordered(std::move(list),
                   [](const UISacrifice& one) { return std::tuple(one.worth, one.thing.id); }); // the plainest first
}

std::optional<UISacrifice> SpellsProvider::Sacrifice() const
{
    if (m_sacrifice.empty()) return {};
    for (UISacrifice& one : Sacrifices())
        if (one.thing.id == m_sacrifice) return std::move(one);
    return {};
}

void SpellsProvider::SetSacrifice(std::string id)
{
    m_sacrifice = id == m_sacrifice ? std::string() : std::move(id);
    OnSacrificeChanged();
}

static bool IsFavoriteRune(const UISacrifice& one)
{
    return one.thing.thing == GameRune && FavoriteRuneMgr::HasFavoriteRune(Parse<int>(one.thing.id).value_or(0));
}

static bool IsBoundRune(const UISacrifice& one)
{
    const Rune* rune = one.thing.thing == GameRune ? Me().GetRune(Parse<int>(one.thing.id).value_or(0)) : nullptr;
    return rune && !rune->soulBind.Get().empty();
}

std::vector<UISacrifice> SpellsProvider::OfferedSacrifices() const
{
    std::vector<UISacrifice> list = Sacrifices();
    std::erase_if(list, [](const UISacrifice& one) { return IsFavoriteRune(one) || IsBoundRune(one); });
    return list;
}

void SpellsProvider::DropFavorite()
{
    if (const auto chosen = Sacrifice(); chosen && IsFavoriteRune(*chosen)) SetSacrifice({});
}

SpellLevels SpellsProvider::GetLevels(std::string_view book) const
{
    const int level = Me().Level();
    const std::optional<UISacrifice> sacrifice = Sacrifice();
    if (!sacrifice) return {level, level};
    return SpellLevels::Of(level, sacrifice->worth, MgrResSpellGrowthInfo::GetMaxLevelLimit(book),
                           {.minDivisor = kMinDivisor, .maxDivisor = kMaxDivisor});
}

// ---- requests

// Checks on all screens whether a spell is complete. The server then sends its level and starts the next one.
void SpellsProvider::Update()
{
    constexpr double kPause = 1;
    if (Clock::Real() < m_nextLook) return;
    m_nextLook = Clock::Real() + kPause;
    if (Stock().IsKnown() && Stock().IsDue()) Refresh();
}

// Applies the spells in the answer. Without them, a change is undone and the server is asked for the current state.
Process SpellsProvider::Expect(Outcome<Answer> coming, bool isDeed, int deed)
{
    const int number = ++m_asked;
    const Answer answer = co_await coming;
    const MsgSpellRsp* told = answer && answer.body ? answer.body->Find(BodyOf<MSG_SPELL_RSP>::kField) : nullptr;
    if (told && number > m_heard) {
        m_heard = number;
        Stock().UpdateSpells(*told, deed);
    } else
        Stock().End(deed);
    if (told || !isDeed) co_return;
    Refresh();
    if (answer) PlayerMessage::SendPlayerDataReq(-1); // the price is unknown here
}

Outcome<Answer> SpellsProvider::Refresh()
{
    const bool isUnderWay = m_refresh.IsBusy();
    Outcome<Answer> answer = m_refresh.Join<MSG_SPELL_REQ>();
    if (!isUnderWay) Expect(answer, false);
    return answer;
}

Price SpellsProvider::GetBrewPrice(const ResSpellInfo& spell)
{
    const GameThingInfo cost = BrewCost(spell, Me().Level(), ItemMgr::GetInfo(spell.currency));
    return {cost.thing, cost.count, cost.key};
}

Process SpellsProvider::CheckBrewItem(std::string book)
{
    const ResSpellInfo* spell = MgrResSpellInfo::GetSpellInfo(book);
    const std::optional<UISacrifice> sacrifice = Sacrifice();
    if (!spell || !sacrifice || !Stock().IsKnown()) co_return;
    if (Stock().IsFull()) {
        Notice("SPELL/BREW_SPELL_FULL_TITLE", "SPELL/BREW_SPELL_FULL_CONTENT", {.yes = "CONFIRM"});
        co_return;
    }
    if (IsFavoriteRune(*sacrifice)) {
        Notice("RUNE/CANNOT_CONSUME_TITLE", "RUNE/CANNOT_CONSUME_CONTENT");
        co_return;
    }
    if (!Afford(GetBrewPrice(*spell))) co_return;
    const bool isRune = sacrifice->thing.thing == GameRune;
    Text lost = !sacrifice->isPrecious ? Text() : isRune ? "RUNE/BREW_HIGH_LEVEL_CONTENT" : "SPELL/BREW_RARE_CONTENT";
    if (isRune) lost = RunePresets::LostWith({Parse<int>(sacrifice->thing.id).value_or(0)}, lost);
    if (!lost.IsEmpty() && !co_await Ask(isRune ? "RUNE/BREW_HIGH_LEVEL_TITLE" : "SPELL/BREW_RARE_TITLE", lost,
                                         {.yes = "SPELL/BREW", .no = "RUNE/SELL_HIGH_LEVEL_CANCEL", .redYes = true}))
        co_return;
    if (!Sacrifice()) co_return; // it went while the player was asked
    const SpellLevels levels = GetLevels(book);
    m_sacrifice.clear();
    const Outcome<Answer> coming = Send<MSG_SPELL_BREW_REQ>({.spellbook = book, .sacrifice = sacrifice->thing.id});
    Expect(coming, true, Stock().PreBrew(*spell, levels));
    TakeSacrifice(*sacrifice, coming);
    Happened({.kind = GAME_EVENT_TYPE_TRAIN, .count = 1});
    OnSacrificeChanged();
}

// Removes the ingredient at once. For items, the server sends the new number later; for runes, it sends nothing.
Process SpellsProvider::TakeSacrifice(UISacrifice sacrifice, Outcome<Answer> coming)
{
    Ref<Player> player = Me();
    const Thing& thing = sacrifice.thing;
    if (thing.thing == GameRune) {
        const int id = Parse<int>(thing.id).value_or(0);
        const Rune rune = *player->GetRune(id);
        player->RemoveRune(id);
        const bool isUsed = static_cast<bool>(co_await coming);
        if (!player) co_return;
        const bool isThere = player->GetRune(id); // data that was loaded meanwhile may be older than the brew
        if (isUsed && isThere) player->RemoveRune(id);
        if (!isUsed && !isThere) player->AddRune(rune, false);
    } else {
        player->ModItem(thing.id, -1);
        m_left[thing.id] = player->ItemCount(thing.id);
        if (co_await coming || !player || player->ItemCount(thing.id) != m_left[thing.id]) co_return;
        player->ModItem(thing.id, 1);
        ++m_left[thing.id];
    }
}

namespace
{
// Returns a test whether the spell is still at its place and in the same state.
std::function<bool()> StaysAsItIs(const UISpellInfo& spell)
{
    return [spell, isDone = spell.IsDone()] {
        const auto& all = SpellsProvider::Stock().All();
        const auto place = static_cast<std::size_t>(spell.index);
        return place < all.size() && all[place].id == spell.id && all[place].level == spell.level &&
               all[place].IsDone() == isDone;
    };
}
} // namespace

Process SpellsProvider::CompleteSpell()
{
    const auto turn = m_deed.Take();
    const auto isBrewing = [] { return GetCompletePrice() > 0; };
    if (!turn || !co_await AskToPayWhile(isBrewing, {GameGemCurrency, GetCompletePrice()}, "SPELL/CONFIRM_COMPLETE_SPELL_TITLE",
                                         "SPELL/CONFIRM_COMPLETE_SPELL_CONTENT"))
        co_return;
    const Outcome<Answer> coming = RequestServer(MSG_SPELL_COMPLETE_REQ); // without a record: all spells
    Expect(coming, true);
    co_await coming;
}

Process SpellsProvider::CompleteSingleSpell(UISpellInfo spell)
{
    const auto turn = m_deed.Take();
    if (turn && co_await AskToPayWhile(StaysAsItIs(spell), {GameGemCurrency, spell.CompletePrice()}, "GEM/COST_TITLE",
                                       "GEM/COST_CONTENT"))
        Expect(m_deed.Call<MSG_SPELL_COMPLETE_REQ>({.index = spell.index, .spellbook = spell.id}), true);
}

Process SpellsProvider::RemoveSpellInfo(UISpellInfo spell)
{
    const auto turn = m_deed.Take();
    const auto isCurrent = StaysAsItIs(spell);
    if (turn &&
        co_await Ask("SPELL/REMOVE_TITLE", "SPELL/REMOVE_CONTENT",
                     {.yes = "SPELL/REMOVE", .no = "RUNE/SELL_HIGH_LEVEL_CANCEL", .redYes = true, .isCurrent = isCurrent}) &&
        isCurrent())
        Expect(m_deed.Call<MSG_SPELL_REMOVE_REQ>({.index = spell.index, .spellbook = spell.id}), true);
}

void SpellsProvider::ConfirmUse()
{
    while (const auto used = Stock().TakeUsed()) Expect(Send<MSG_SPELL_USE_REQ>(used->request), true, used->deed);
}

int SpellsProvider::GetBrewTotalTime()
{
    return Stock().BrewLeftTime(); // what waits in the line isn't in a kettle
}

int SpellsProvider::GetCompletePrice()
{
    int gems = 0;
    for (const UISpellInfo& spell : Stock().All())
        if (!spell.isQueued) gems += spell.CompletePrice();
    return gems;
}

} // namespace kelmor
