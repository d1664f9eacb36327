#include "engine/AnimatorController.h"

#include "engine/FieldText.h"
#include "engine/Find.h"
#include "engine/LayoutFile.h"
#include "engine/Log.h"
#include "engine/Resources.h"
#include "engine/Template.h"
#include "engine/Text.h"

#include <algorithm>
#include <map>

namespace kelmor
{
namespace
{
std::map<std::string, StateBehaviour::Make, std::less<>>& Behaviours()
{
    static std::map<std::string, StateBehaviour::Make, std::less<>> known;
    return known;
}

// Parses the file. Errors are logged and the lines are skipped.
class Reader
{
public:
    Reader(AnimatorController& made, const LayoutFile& file) : m_made(made), m_file(file) {}

    void Read(const LayoutLine& root)
    {
        for (const LayoutLine& line : root.below)
            if (line.kind == LayoutLine::Kind::Field) ReadField(line);
        // Clips and parameters must be known first, wherever they are in the file.
        for (const LayoutLine& line : root.below)
            if (line.name == "clips") ReadClips(line);
        std::size_t layer = 0;
        for (const LayoutLine& line : root.below)
            if (line.name == "states") ReadLayer(line, layer++);
    }

private:
    using Controller = AnimatorController;
    void Refuse(const LayoutLine& line, std::string_view why) const { LogError("{}:{}: {}", m_file.name, line.number, why); }

    void ReadField(const LayoutLine& line)
    {
        static const std::map<std::string_view, Controller::Kind> kinds{{"flags", Controller::Kind::Flag},
                                                                        {"triggers", Controller::Kind::Trigger},
                                                                        {"numbers", Controller::Kind::Number},
                                                                        {"wholes", Controller::Kind::Whole}};
        if (line.name == "like") {
            if (const AnimatorControllerPtr other = FindController(line.value)) {
                const AssetPtr asset = std::move(m_made.asset);
                m_made = *other;
                m_made.asset = asset;
            } else {
                Refuse(line, "there is no controller '" + line.value + "'");
            }
        } else if (const auto kind = kinds.find(line.name); kind != kinds.end()) {
            for (const std::string& name : Split(line.value, ','))
                if (m_made.Parameter(Name(Trim(name))) < 0) m_made.parameters.push_back({Name(Trim(name)), kind->second});
        } else {
            Refuse(line, "a controller has no '" + line.name + "'");
        }
    }

    void ReadClips(const LayoutLine& clips)
    {
        for (const LayoutLine& line : clips.below) {
            auto* known = FindIn(m_made.clips, Name(line.name), &AnimationClip::name);
            AnimationClip& clip = known ? *known : m_made.clips.emplace_back(AnimationClip{Name(line.name)});
            for (const LayoutLine& field : line.below)
                if (field.name == "like" && m_made.Clip(field.value)) {
                    clip = *m_made.Clip(field.value);
                    clip.name = line.name;
                } else if (!ReadClipField(clip, field))
                    Refuse(field, "'" + field.name + "' of a clip isn't '" + field.value + "'");
            std::ranges::stable_sort(clip.events, {}, &AnimationClip::Event::time);
            static std::uint32_t s_last = 0;
            clip.number = ++s_last;
        }
    }

    static bool ReadClipField(AnimationClip& clip, const LayoutLine& field)
    {
        if (field.name == "length") {
            const auto length = Parse<float>(field.value);
            clip.length = length.value_or(clip.length);
            return length && *length > 0;
        }
        if (field.name == "loops" || field.name == "swings") {
            const auto flag = ReadFlag(field.value);
            (field.name == "loops" ? clip.loops : clip.swings) = flag.value_or(false);
            return flag.has_value();
        }
        if (field.name == "pace") {
            const auto pace = Parse<float>(field.value);
            clip.pace = pace.value_or(clip.pace);
            return pace.has_value();
        }
        if (field.name == "events") {
            clip.events.clear();
            for (const std::string& event : Split(field.value, ',')) {
                const std::vector<std::string> words = Split(Trim(event), ' ');
                const auto time = Parse<float>(words.front());
                if (words.size() < 2 || words.size() > 3 || !time) return field.value.empty();
                const std::string text = words.size() == 3 ? words[2] : "";
                clip.events.push_back(
                    {NumberOfMessage(words[1], text.empty() ? typeid(void) : typeid(std::string)), *time, text});
            }
            return true;
        }
        return ReadTrack(clip, field);
    }

    // "LegLeft: 0 35 0 0, 0.5 -35 0 0": times and angles. "Trunk shift" has times and positions.
    static bool ReadTrack(AnimationClip& clip, const LayoutLine& field)
    {
        constexpr std::string_view kShift = " shift";
        const bool shifts = field.name.ends_with(kShift);
        const Name part = std::string_view(field.name).substr(0, field.name.size() - (shifts ? kShift.size() : 0));
        std::vector<AnimationClip::Key> keys;
        for (const std::string& key : Split(field.value, ',')) {
            std::vector<float> numbers;
            for (const std::string& word : Split(Trim(key), ' '))
                if (const auto number = Parse<float>(word)) numbers.push_back(*number);
            if (numbers.size() != 4) return false;
            keys.push_back({numbers[0], {numbers[1], numbers[2], numbers[3]}});
        }
        auto* known = FindIn(clip.tracks, part, &AnimationClip::Track::part);
        AnimationClip::Track& track = known ? *known : clip.tracks.emplace_back(AnimationClip::Track{part});
        (shifts ? track.shifts : track.turns) = std::move(keys);
        return true;
    }

    void ReadLayer(const LayoutLine& lines, std::size_t number)
    {
        if (number >= m_made.layers.size()) m_made.layers.emplace_back();
        Controller::Layer& layer = m_made.layers[number];
        for (const LayoutLine& line : lines.below)
            if (line.name != "any" && FindState(layer, line.name) < 0) layer.states.push_back({Name(line.name)});
        for (const LayoutLine& line : lines.below) {
            if (line.name == "any")
                ReadAny(layer, line);
            else
                ReadState(layer, layer.states[static_cast<std::size_t>(FindState(layer, line.name))], line);
        }
    }

    static int FindState(const Controller::Layer& layer, std::string_view name)
    {
        const auto found = std::ranges::find(layer.states, Name(Trim(name)), &Controller::State::name);
        return found == layer.states.end() ? -1 : static_cast<int>(found - layer.states.begin());
    }

    void ReadAny(Controller::Layer& layer, const LayoutLine& any)
    {
        for (const LayoutLine& field : any.below) {
            if (field.name == "ways") {
                ReadWays(layer, layer.fromAny, field);
            } else if (field.name == "except") {
                for (const std::string& name : Split(field.value, ',')) {
                    const int state = FindState(layer, name);
                    if (state < 0)
                        Refuse(field, "there is no state '" + name + "'");
                    else
                        layer.states[static_cast<std::size_t>(state)].leavesByAny = false;
                }
            } else {
                Refuse(field, "'any' has ways and 'except'");
            }
        }
    }

    void ReadState(const Controller::Layer& layer, Controller::State& state, const LayoutLine& lines)
    {
        Name clip = state.name;
        for (const LayoutLine& line : lines.below) {
            if (line.kind == LayoutLine::Kind::Component)
                ReadBehaviour(state, line);
            else if (line.name == "ways")
                ReadWays(layer, state.ways, line);
            else if (line.name == "clip")
                clip = line.value;
            else
                Refuse(line, "a state has no '" + line.name + "'");
        }
        const auto found = std::ranges::find(m_made.clips, clip, &AnimationClip::name);
        if (found == m_made.clips.end())
            Refuse(lines, "there is no clip '" + clip.Text() + "'");
        else
            state.clip = static_cast<int>(found - m_made.clips.begin());
    }

    void ReadBehaviour(Controller::State& state, const LayoutLine& line)
    {
        const auto make = Behaviours().find(line.name);
        if (make == Behaviours().end()) return Refuse(line, "states know no '" + line.name + "'");
        std::shared_ptr<StateBehaviour> behaviour = make->second();
        for (const LayoutLine& field : line.below)
            if (!behaviour->Set(field.name, field.value)) Refuse(field, "'" + field.name + "' isn't '" + field.value + "'");
        state.behaviours.push_back(std::move(behaviour));
    }

    void ReadWays(const Controller::Layer& layer, std::vector<Controller::Way>& ways, const LayoutLine& field)
    {
        ways.clear();
        for (const LayoutLine& line : field.below) {
            constexpr std::string_view kWhen = " when ";
            const std::size_t when = line.value.find(kWhen);
            Controller::Way way{when == line.value.npos ? -1 : FindState(layer, line.value.substr(0, when))};
            if (way.to < 0) {
                Refuse(line, "a way is written as 'STATE when PARAMETER'");
                continue;
            }
            std::string_view tests = std::string_view(line.value).substr(when + kWhen.size());
            bool isClear = true;
            while (isClear && !tests.empty()) {
                const std::size_t end = std::min(tests.find(" and "), tests.size());
                isClear = ReadTest(way, tests.substr(0, end));
                tests.remove_prefix(std::min(end + 5, tests.size()));
            }
            if (isClear)
                ways.push_back(std::move(way));
            else
                Refuse(line, "this condition isn't clear, or names an unknown parameter");
        }
    }

    // "Move", "not Move", "Attack = 2", "Speed > 1.5", "over"
    bool ReadTest(Controller::Way& way, std::string_view text) const
    {
        using Is = Controller::Test::Is;
        std::vector<std::string> words = Split(Trim(text), ' ');
        Controller::Test test{Is::Set};
        if (words.front() == "over") {
            test.is = Is::Over;
        } else {
            if (words.front() == "not") {
                test.is = Is::NotSet;
                words.erase(words.begin());
            }
            if (words.empty()) return false;
            test.parameter = m_made.Parameter(words.front());
            if (test.parameter < 0) return false;
            if (words.size() == 3) {
                const auto value = Parse<float>(words[2]);
                if (!value || words[1].size() != 1) return false;
                const std::size_t sign = std::string_view("=><").find(words[1][0]);
                if (sign == std::string_view::npos) return false;
                test.is = std::array{Is::Equal, Is::Above, Is::Below}[sign];
                test.value = *value;
                words.resize(1);
            }
            way.byTrigger |= test.is == Is::Set &&
                             m_made.parameters[static_cast<std::size_t>(test.parameter)].kind == Controller::Kind::Trigger;
        }
        way.tests.push_back(test);
        return words.size() == 1;
    }

    Controller& m_made;
    const LayoutFile& m_file;
};
} // namespace

void StateBehaviour::Register(std::string_view name, Make make) { Behaviours().insert_or_assign(std::string(name), make); }

int AnimatorController::Parameter(Name name) const
{
    for (std::size_t i = 0; i < parameters.size(); ++i)
        if (parameters[i].name == name) return static_cast<int>(i);
    return -1;
}

const AnimationClip* AnimatorController::Clip(Name name) const { return FindIn(clips, name, &AnimationClip::name); }

AnimatorControllerPtr AnimatorController::From(const AssetPtr& asset)
{
    const LayoutFilePtr file = ReadLayout(asset);
    if (!file) return nullptr;
    const auto made = std::make_shared<AnimatorController>();
    made->asset = asset;
    for (const LayoutLine& root : file->roots) Reader(*made, *file).Read(root);
    return made;
}

AnimatorControllerPtr FindController(std::string_view path) { return ReadResource<AnimatorController>(path, kControllerKind); }

bool ReadField(const FieldText& text, AnimatorControllerPtr& found)
{
    found = FindController(text.Text());
    return found || text.Refuse("there is no controller '" + text.Text() + "'");
}

} // namespace kelmor
