#include "server/Command.h"

#include <map>
#include <stdexcept>

namespace kelmor::practice
{

namespace
{

std::map<std::string, Command>& Commands()
{
    static std::map<std::string, Command> commands;
    return commands;
}

} // namespace

Command::Command(std::string name, std::string help, Do run) : help(std::move(help)), run(std::move(run))
{
    if (!Commands().emplace(name, *this).second) throw std::logic_error("Two commands named " + name);
}

std::string RunCommand(const std::string& name, const std::string& words,
                       const std::function<Player*(const std::string& id)>& find, Player* asking)
{
    const auto command = Commands().find(name);
    if (command == Commands().end()) {
        std::string list = "The commands are:\n";
        for (const auto& [known, about] : Commands()) list += known + "  " + about.help + "\n";
        if (name == "help") return list;
        throw std::runtime_error(list);
    }
    const std::size_t start = words.starts_with("id=") ? 3 : 0;
    const std::size_t end = std::min(words.find_first_of("/ ", start), words.size());
    if (Player* named = find(words.substr(start, end - start)))
        return command->second.run(*named, words.substr(std::min(end + 1, words.size())));
    if (!asking || start > 0) throw std::runtime_error("Which player? Begin with id=NUMBER/");
    return command->second.run(*asking, words);
}

} // namespace kelmor::practice
