#include "engine/Ref.h"

#include "engine/CallStack.h"

#include <cxxabi.h>
#include <memory>
#include <vector>

namespace kelmor
{

// Initialised at compile time, because static Refs may be read before any constructor has run.
constinit std::uint32_t Living::s_nobody = 0;
constinit std::uint32_t* Living::s_lives = &Living::s_nobody;

namespace
{
// Never destroyed, because static objects are destroyed later than this would be.
std::vector<std::uint32_t>& Lives()
{
    static auto* lives = new std::vector<std::uint32_t>{0};
    return *lives;
}
std::vector<std::uint32_t>& FreePlaces()
{
    static auto* places = new std::vector<std::uint32_t>;
    return *places;
}
} // namespace

Living::Living()
{
    auto& lives = Lives();
    auto& free = FreePlaces();
    if (free.empty()) {
        m_place = static_cast<std::uint32_t>(lives.size());
        lives.push_back(1);
        s_lives = lives.data();
    } else {
        m_place = free.back();
        free.pop_back();
    }
    m_life = lives[m_place];
}

Living::~Living()
{
    EndLife();
    FreePlaces().push_back(m_place);
}

void Living::EndLife()
{
    if (IsAlive()) ++s_lives[m_place];
}

std::string TypeName(const std::type_info& type)
{
    int status = 0;
    const std::unique_ptr<char, decltype(&std::free)> name(abi::__cxa_demangle(type.name(), nullptr, nullptr, &status),
                                                           &std::free);
    std::string text = status == 0 ? name.get() : type.name();
    if (text.starts_with("kelmor::")) text.erase(0, 8);
    return text;
}

std::string Living::Who() const { return TypeName(typeid(*this)); }

void ThrowDeadReference(const std::type_info& type)
{
    struct DeadCall : DeadReference, Thrown
    {
        using DeadReference::DeadReference;
    };
    throw DeadCall("call through a dead reference to " + TypeName(type));
}

} // namespace kelmor
