/*
 * Shows the developer console, with a list of recent texts, an input line and suggestions for
 * completing it. Submitted lines go to DebugConsoleMgr, whose texts come back through AppendText
 * as long as the dialog is open. Suggestions come from a dictionary that is loaded from an asset
 * bundle after creation, so there may be none at first. SetAutoCompletions keeps the list and
 * m_showsOptions in step, and typing, the help button and a chosen suggestion all go through it.
 */
#include "ui/tools/GameDialogConsole.h"

#include "assets/ResourceMgr.h"
#include "config/ServerTime.h"
#include "engine/Text.h"
#include "engine/draw/Markup.h"
#include "engine/draw/Theme.h"
#include "player/Player.h"
#include "ui/GameUI.h"
#include "ui/tools/DebugConsoleMgr.h"

#include <fmt/chrono.h>

namespace kelmor
{
namespace
{
constexpr std::size_t kMostLines = 200;
const Message<std::string> Complete_{"OnAutoCompletionItemClick"};
Ref<GameDialogConsole> s_instance;
} // namespace

// The key is in lower case for the search, the value keeps the spelling for display. Of words that
// differ only in case, the first one added stays.
void Trie::Add(const std::string& word) { m_words.emplace(ToLower(word), word); }

std::vector<std::string> Trie::Match(const std::string& prefix, std::size_t most) const
{
    const std::string start = ToLower(prefix);
    std::vector<std::string> found;
    // In a sorted map, all words with the same beginning are neighbours, so the search starts at
    // the first candidate and stops at the first mismatch. An empty prefix matches every word, up
    // to `most`.
    for (auto word = m_words.lower_bound(start); word != m_words.end() && word->first.starts_with(start) && found.size() < most;
         ++word)
        found.push_back(word->second);
    return found;
}

void UIConsoleLine::Describe(Type<Self>& type) { type.Parts<&Self::label>(); }
bool UIConsoleLine::Show(const std::string& text)
{
    label->SetFontSize(theme::kSmallSize);
    label->SetText(text);
    return true;
}

bool UIAutoCompletion::Show(const std::string& word)
{
    m_word = word;
    SetText(Text::Plain(word));
    return true;
}
void UIAutoCompletion::Choose() { SendUp(Complete_, m_word); }

void GameDialogConsole::Describe(Type<Self>& type)
{
    type.Parts<&Self::textList, &Self::input, &Self::autoCompletions>();
    type.Button<&Self::buttonHelp>(&Self::OnButtonHelp);
    type.Button<&Self::buttonClose>(&Self::Close);
    type.Text<&Self::buttonHelp>("CONSOLE/HELP");
    type.On(Complete_, &Self::Complete);
}

// Null unless the dialog is open, which is how DebugConsoleMgr decides between console and toast.
GameDialogConsole* GameDialogConsole::Instance() { return GameUI::IsDialogOpened("Console") ? s_instance.Get() : nullptr; }

void GameDialogConsole::Created()
{
    s_instance = this;
    textList->perLine = 1;
    input->SetSize({880, input->Height()});
    On(input->onSubmit, &Self::OnSubmit);
    On(input->onChanged, &Self::OnChange);
    LoadAutoCompletionDict();
}

void GameDialogConsole::OnOpen(const Passby&)
{
    SetAutoCompletions({});
    input->Select();
}

void GameDialogConsole::AppendText(int id, const std::string& text)
{
    const std::string time = fmt::format("[AAAAAA][[]{:%H:%M:%S}] ", fmt::localtime(std::time(nullptr)));
    m_lines.push_back(id > 0 ? fmt::format("{}[[]{}] [FFFFFF]{}", time, id, text) : fmt::format("{}[FFFFFF]{}", time, text));
    // Drops the oldest text once there are 201.
    if (m_lines.size() > kMostLines) m_lines.erase(m_lines.begin());
    textList.Show(m_lines);
    textList->ScrollTo(static_cast<int>(m_lines.size()) - 1);
}

void GameDialogConsole::OnSubmit()
{
    const std::string line = StripMarkup(input->Value());
    if (line.empty()) return;
    const auto command = DebugConsoleMgr::ParseGMCommand(line);
    if (!command) return AppendText(0, "Invalid command format, should be \"[00FF00]command [00FFFF]parameters[FFFFFF]\".");
    // Client commands run within this call, and their exceptions arrive here, for example from
    // Fields without arguments. The input is then kept so that it can be corrected. Server replies
    // come later through AppendText, and the input is cleared without waiting for them.
    try {
        DebugConsoleMgr::Instance().ExecuteGMCommand(*command, true);
    } catch (const std::exception& trouble) {
        return AppendText(0, "Exception: [FF0000]" + EscapeMarkup(trouble.what()));
    }
    input->Set("");
    UITouch::Select(nullptr);
}

// ---- what it could be

Process GameDialogConsole::LoadAutoCompletionDict()
{
    constexpr const char *kBundle = "chaos", *kReason = "Console";
    if (!co_await ResourceMgr::LoadAssetBundle(kBundle, kReason)) co_return;
    const AssetPtr text = ResourceMgr::Load(kBundle, "gm_auto_completion");
    // `text` is still read below, so the asset has to outlive the release of its bundle.
    ResourceMgr::UnloadAssetBundle(kBundle, kReason);
    if (!text) co_return;
    std::string_view lines = text->bytes;
    // Otherwise the mark would become part of the first word, which no typed beginning would
    // match.
    if (constexpr std::string_view kByteOrderMark = "\xEF\xBB\xBF"; lines.starts_with(kByteOrderMark))
        lines.remove_prefix(kByteOrderMark.size());
    for (const std::string& line : SplitLines(lines))
        if (!line.empty()) Learn(ReplaceAll(line, "{PlayerID}", Me().UserId()));
}

void GameDialogConsole::OnChange()
{
    const std::string text = StripMarkup(input->Value());
    // Suggestions start with the second character. Shorter input closes a list that is still
    // showing.
    if (text.size() > 1)
        CheckAutoCompletion(text);
    else if (m_showsOptions)
        SetAutoCompletions({});
}

void GameDialogConsole::CheckAutoCompletion(const std::string& text)
{
    SetAutoCompletions(m_autoCompletionTrie.Match(text, AUTO_COMPLETION_MAX_MATCH));
    // Has to follow SetAutoCompletions, which resets the flag.
    m_showsOptions = true;
}

void GameDialogConsole::SetAutoCompletions(std::vector<std::string> options)
{
    m_showsOptions = false;
    autoCompletions->GetObject().SetActive(!options.empty());
    autoCompletions.Show(std::move(options));
}

void GameDialogConsole::OnButtonHelp() { m_showsOptions ? SetAutoCompletions({}) : CheckAutoCompletion(""); }

void GameDialogConsole::Complete(const std::string& word)
{
    input->Set(word);
    input->Select();
    // Done last, so that the list ends up closed even if setting the input has triggered OnChange.
    SetAutoCompletions({});
}

} // namespace kelmor
