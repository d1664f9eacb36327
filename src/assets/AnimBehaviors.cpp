#include "engine/Animator.h"
#include "engine/Numbers.h"
#include "engine/Object.h"
#include "engine/Random.h"
#include "engine/StateBehaviours.h"

// Behaviours that controllers can add to their states.
namespace kelmor
{
namespace
{

template <class Value>
bool Take(std::string_view text, Value& value)
{
    const auto read = Parse<Value>(text);
    if (read) value = *read;
    return read.has_value();
}

// Sets a random number at each entry, which selects the next movement.
class RandomNumAnimBehavior final : public StateBehaviour
{
    bool Set(std::string_view field, std::string_view value) override
    {
        if (field == "nameString") m_name = value;
        return field == "nameString" || (field == "randonMax" && Take(value, m_max));
    }
    void Entered(Animator& animator) const override { animator.SetWhole(m_name, Random::Whole(0, m_max)); }

    Name m_name;
    int m_max = 100; // exclusive
};

class RandomFloatAnimBehavior final : public StateBehaviour
{
    bool Set(std::string_view field, std::string_view value) override
    {
        if (field == "nameString") m_name = value;
        return field == "nameString" || (field == "randomMin" && Take(value, m_min)) ||
               (field == "randomMax" && Take(value, m_max));
    }
    void Entered(Animator& animator) const override { animator.SetFloat(m_name, Random::Real(m_min, m_max)); }

    Name m_name;
    float m_min = 0, m_max = 1;
};

// Notifies the model's object when the state begins and ends.
class CallbackAnimBehavior final : public StateBehaviour
{
    bool Set(std::string_view field, std::string_view value) override
    {
        if (field == "m_enterMessage") m_enterMessage = value;
        if (field == "m_exitMessage") m_exitMessage = value;
        return field == "m_enterMessage" || field == "m_exitMessage";
    }
    void Entered(Animator& animator) const override { Tell(animator, m_enterMessage); }
    void Left(Animator& animator) const override { Tell(animator, m_exitMessage); }
    static void Tell(const Animator& animator, const std::string& name)
    {
        if (const MessageNumber message = name.empty() ? 0 : FindMessage(name)) animator.GetObject().Tell(message, nullptr);
    }

    std::string m_enterMessage, m_exitMessage;
};

const KnownBehaviour<RandomNumAnimBehavior> randomNumber{"RandomNumAnimBehavior"};
const KnownBehaviour<RandomFloatAnimBehavior> randomFloat{"RandomFloatAnimBehavior"};
const KnownBehaviour<CallbackAnimBehavior> callback{"CallbackAnimBehavior"};

} // namespace
} // namespace kelmor
