#pragma once

#include "engine/Process.h"
#include "engine/ui/UIButton.h"
#include "engine/ui/UIInput.h"
#include "engine/ui/UIPictures.h"
#include "engine/ui/UIRows.h"
#include "ui/Screens.h"

#include <map>

namespace kelmor
{

// Known words, sorted, so that words with the same beginning are neighbours. Ignores the letter case.
class Trie
{
public:
    void Add(const std::string& word);
    std::vector<std::string> Match(const std::string& prefix, std::size_t most = static_cast<std::size_t>(-1)) const;

private:
    std::map<std::string, std::string, std::less<>> m_words; // by their lower-case form
};

class UIConsoleLine : public Component
{
    COMPONENT(UIConsoleLine)
    Ref<UILabel> label;
    bool Show(const std::string& text);
};

class UIAutoCompletion : public UIButton
{
    PLAIN_COMPONENT(UIAutoCompletion)
    bool Show(const std::string& word);

protected:
    void Created() override { OnPressed(*this, &Self::Choose); }

private:
    void Choose();
    std::string m_word;
};

// The console for developer commands (DebugConsoleMgr.h).
class GameDialogConsole : public Component, public IGameDialog
{
    COMPONENT(GameDialogConsole)
    static constexpr std::size_t AUTO_COMPLETION_MAX_MATCH = 15;

    Rows<UIConsoleLine> textList;
    Ref<UIInput> input;
    Rows<UIAutoCompletion> autoCompletions;
    Ref<UIButton> buttonHelp, buttonClose;

    static GameDialogConsole* Instance(); // null while it is closed
    void AppendText(int id, const std::string& text);
    void Learn(const std::string& line) { m_autoCompletionTrie.Add(line); } // adds it to the suggestions
    void OnOpen(const Passby&) override;
    void OnBackKey() override { Close(); }

protected:
    void Created() override;

private:
    void OnSubmit();
    void OnChange();
    void OnButtonHelp();
    void Complete(const std::string& word);
    void CheckAutoCompletion(const std::string& text);
    void SetAutoCompletions(std::vector<std::string> options);
    Process LoadAutoCompletionDict();

    Trie m_autoCompletionTrie;
    std::vector<std::string> m_lines;
    bool m_showsOptions = false;
};

} // namespace kelmor
