#pragma once

#include <string_view>
#include <type_traits>
#include <typeinfo>

// A message to the components of an object. Declare it once, beside the code that sends it, with the type of its argument:
//     inline Message<UIHeroInfo> OnHeroPress_{"OnHeroPress"};
// Messages with the same name and different argument types are different messages.
namespace kelmor
{

using MessageNumber = int; // 0: none
MessageNumber NumberOfMessage(std::string_view name, const std::type_info& argument);
// For names in data, such as clip events and buttons. Returns 0 if no message without an argument has this name.
MessageNumber FindMessage(std::string_view name);
std::string_view MessageName(MessageNumber message);

template <class Argument = void>
class Message
{
public:
    static_assert(std::is_same_v<Argument, std::decay_t<Argument>>, "name the plain type; it is handed on by reference");

    constexpr explicit Message(const char* name) : m_name(name) {}
    MessageNumber Number() const
    {
        if (m_number == 0) m_number = NumberOfMessage(m_name, typeid(Argument));
        return m_number;
    }

private:
    const char* m_name;
    mutable MessageNumber m_number = 0;
};

} // namespace kelmor
