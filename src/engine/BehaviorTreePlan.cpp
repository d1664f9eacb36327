#include "engine/BehaviorTreePlan.h"

#include "engine/LayoutFile.h"
#include "engine/Log.h"
#include "engine/Resources.h"
#include "engine/Template.h"
#include "engine/Text.h"

#include <algorithm>
#include <map>
#include <optional>

namespace kelmor
{
namespace
{
// Parses the file. Errors are logged and the lines are skipped.
class Reader
{
public:
    Reader(TreePlan& made, const LayoutFile& file) : m_made(made), m_file(file) {}

    void Read(const LayoutLine& root)
    {
        for (const LayoutLine& line : root.below)
            if (line.kind == LayoutLine::Kind::Field) ReadVariables(line);
        for (const LayoutLine& line : root.below)
            if (!KindOfVariable(line)) {
                if (m_made.nodes.empty())
                    ReadNode(line);
                else
                    Refuse(line, "a tree has one root");
            }
    }

private:
    using Kind = TreePlan::Kind;
    void Refuse(const LayoutLine& line, std::string_view why) const { LogError("{}:{}: {}", m_file.name, line.number, why); }

    static std::optional<TreeValue> KindOfVariable(const LayoutLine& line)
    {
        if (line.kind != LayoutLine::Kind::Field) return std::nullopt;
        const std::string_view name = std::string_view(line.name).substr(line.name.starts_with("global ") ? 7 : 0);
        if (name == "flags") return false;
        if (name == "numbers") return 0.0f;
        if (name == "points") return Vec3(0);
        if (name == "references") return Ref<Component>();
        return std::nullopt;
    }

    void ReadVariables(const LayoutLine& line)
    {
        if (const auto start = KindOfVariable(line))
            for (const std::string& name : Split(line.value, ','))
                m_made.variables.push_back({Name(Trim(name)), *start, line.name.starts_with("global ")});
    }

    TreePlan::Node& Add(Kind kind, const LayoutLine& line)
    {
        m_made.nodes.push_back({.kind = kind, .line = line.number});
        m_made.nodes.back().end = static_cast<int>(m_made.nodes.size());
        return m_made.nodes.back();
    }

    // Returns false if the line was skipped.
    bool ReadNode(const LayoutLine& line)
    {
        if (line.kind == LayoutLine::Kind::Field) {
            if (line.name == "if") return ReadTest(line, line.value);
            if (line.name == "set") return ReadSet(line);
            if (line.name == "wait") return ReadWait(line);
            Refuse(line, "trees know no '" + line.name + "'");
            return false;
        }
        static const std::map<std::string_view, std::pair<Kind, bool>> kinds{{"sequence", {Kind::Sequence, false}},
                                                                             {"selector", {Kind::Selector, false}},
                                                                             {"reactive sequence", {Kind::Sequence, true}},
                                                                             {"reactive selector", {Kind::Selector, true}},
                                                                             {"parallel", {Kind::Parallel, false}},
                                                                             {"repeat", {Kind::Repeat, false}},
                                                                             {"invert", {Kind::Invert, false}},
                                                                             {"succeed", {Kind::Succeed, false}}};
        const std::size_t place = m_made.nodes.size();
        if (const auto known = kinds.find(line.name); known != kinds.end())
            Add(known->second.first, line).isReactive = known->second.second;
        else if (const auto times = line.name.starts_with("repeat ") ? Parse<int>(line.name.substr(7)) : std::nullopt)
            Add(Kind::Repeat, line).number = static_cast<float>(*times);
        else
            return ReadLeaf(line);
        return ReadBelow(line, place);
    }

    bool ReadBelow(const LayoutLine& line, std::size_t place)
    {
        int count = 0;
        bool isCondition = true;
        for (const LayoutLine& below : line.below) {
            const std::size_t at = m_made.nodes.size();
            if (!ReadNode(below)) continue;
            ++count;
            isCondition &= m_made.nodes[at].isCondition;
        }
        TreePlan::Node& node = m_made.nodes[place];
        node.end = static_cast<int>(m_made.nodes.size());
        node.isCondition =
            isCondition && (node.kind == Kind::Sequence || node.kind == Kind::Selector || node.kind == Kind::Invert);
        const bool hasOne = node.kind == Kind::Repeat || node.kind == Kind::Invert || node.kind == Kind::Succeed;
        if (count > 0 && (!hasOne || count == 1)) return true;
        Refuse(line, hasOne ? "one task stands below this" : "tasks stand below this");
        m_made.nodes.resize(place);
        return false;
    }

    bool ReadLeaf(const LayoutLine& line)
    {
        const TreeLeaf::Kind* leaf = TreeLeaf::Find(line.name);
        if (!leaf) {
            Refuse(line, "trees know no '" + line.name + "'");
            return false;
        }
        TreePlan::Node& node = Add(Kind::Leaf, line);
        node.leaf = leaf;
        node.isCondition = leaf->isCondition;
        node.name = line.name;
        for (const LayoutLine& input : line.below) {
            if (input.kind == LayoutLine::Kind::Field)
                node.inputs.push_back({input.name, Unquoted(input.value), input.number});
            else
                Refuse(input, "only inputs stand below a task");
        }
        return true;
    }

    bool ReadWait(const LayoutLine& line)
    {
        const auto seconds = line.value == "forever" ? 0 : Parse<float>(line.value);
        if (!seconds || *seconds < 0 || (*seconds == 0 && line.value != "forever")) {
            Refuse(line, "'" + line.value + "' is neither a number above 0 nor 'forever'");
            return false;
        }
        Add(Kind::Wait, line).number = *seconds;
        return true;
    }

    bool ReadSet(const LayoutLine& line) // "Casting yes"
    {
        const std::size_t blank = std::min(line.value.find(' '), line.value.size());
        const std::string_view value = Trim(std::string_view(line.value).substr(blank));
        const int variable = m_made.Find(line.value.substr(0, blank));
        std::optional<TreeValue> read;
        if (variable >= 0) {
            const TreeValue& start = m_made.variables[static_cast<std::size_t>(variable)].start;
            if (std::holds_alternative<bool>(start)) {
                if (const auto flag = ReadFlag(value)) read = *flag;
            } else if (std::holds_alternative<float>(start)) {
                if (const auto number = Parse<float>(value)) read = *number;
            } else if (std::holds_alternative<Vec3>(start)) {
                if (const auto point = TreePlan::ReadPoint(value)) read = *point;
            }
        }
        if (!read) {
            Refuse(line, "this is written as 'set: VARIABLE VALUE', with a value that the variable can have");
            return false;
        }
        TreePlan::Node& node = Add(Kind::Set, line);
        node.variable = variable;
        node.value = *read;
        return true;
    }

    // ---- "Death or not HasHP and Casting"

    bool ReadTest(const LayoutLine& line, std::string_view text)
    {
        const std::size_t place = m_made.nodes.size();
        if (ReadTerms(line, text, " or ", Kind::Selector)) return true;
        Refuse(line, "this condition isn't clear, or names an unknown one");
        m_made.nodes.resize(place);
        return false;
    }

    bool ReadTerms(const LayoutLine& line, std::string_view text, std::string_view word, Kind kind)
    {
        const auto read = [&](std::string_view term) {
            return kind == Kind::Selector ? ReadTerms(line, term, " and ", Kind::Sequence) : ReadTerm(line, Trim(term));
        };
        if (text.find(word) == text.npos) return read(text);
        const std::size_t place = m_made.nodes.size();
        Add(kind, line).isCondition = true;
        for (std::size_t end = 0; end != text.npos;) {
            end = text.find(word);
            if (!read(text.substr(0, end))) return false;
            if (end != text.npos) text.remove_prefix(end + word.size());
        }
        m_made.nodes[place].end = static_cast<int>(m_made.nodes.size());
        return true;
    }

    bool ReadTerm(const LayoutLine& line, std::string_view text)
    {
        if (text.starts_with("not ")) {
            const std::size_t place = m_made.nodes.size();
            Add(Kind::Invert, line).isCondition = true;
            const bool isRead = ReadTerm(line, Trim(text.substr(4)));
            m_made.nodes[place].end = static_cast<int>(m_made.nodes.size());
            return isRead;
        }
        const int variable = m_made.Find(text);
        const TreeLeaf::Kind* leaf = TreeLeaf::Find(text);
        const bool isFlag =
            variable >= 0 && std::holds_alternative<bool>(m_made.variables[static_cast<std::size_t>(variable)].start);
        if (!isFlag && !(leaf && leaf->isCondition)) return false;
        TreePlan::Node& node = Add(isFlag ? Kind::Flag : Kind::Leaf, line);
        node.isCondition = true;
        node.variable = variable;
        node.leaf = leaf;
        node.name = text;
        return true;
    }

    TreePlan& m_made;
    const LayoutFile& m_file;
};
} // namespace

std::optional<Vec3> TreePlan::ReadPoint(std::string_view text)
{
    const std::vector<std::string> words = Split(Trim(text), ' ');
    if (words.size() != 3) return std::nullopt;
    const auto x = Parse<float>(words[0]), y = Parse<float>(words[1]), z = Parse<float>(words[2]);
    if (!x || !y || !z) return std::nullopt;
    return Vec3(*x, *y, *z);
}

int TreePlan::Find(Name variable) const
{
    const auto found = std::ranges::find(variables, variable, &Variable::name);
    return found == variables.end() ? -1 : static_cast<int>(found - variables.begin());
}

std::shared_ptr<const TreePlan> TreePlan::From(const AssetPtr& asset)
{
    const LayoutFilePtr file = ReadLayout(asset);
    if (!file) return nullptr;
    const auto made = std::make_shared<TreePlan>();
    made->asset = asset;
    if (!file->roots.empty()) Reader(*made, *file).Read(file->roots.front());
    if (made->nodes.empty()) LogError("{}: there is nothing to do in this tree", file->name);
    return made->nodes.empty() ? nullptr : made;
}

std::shared_ptr<const TreePlan> FindTree(std::string_view path) { return ReadResource<TreePlan>(path, kTreeKind); }

} // namespace kelmor
