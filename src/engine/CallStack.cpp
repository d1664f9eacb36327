#include "engine/CallStack.h"

#include "engine/SourceFile.h"

#include BACKTRACE_HEADER // the compiler's own, beside its library

#include <array>
#include <cstdlib>
#include <cxxabi.h>
#include <execinfo.h>
#include <fmt/format.h>
#include <memory>

namespace kelmor
{
namespace
{
constexpr int kMostCalls = 48;

void Ignore(void*, const char*, int) {}

backtrace_state* State()
{
    static backtrace_state* const state = backtrace_create_state(nullptr, 1, Ignore, nullptr);
    return state;
}

void NameFunction(void* name, std::uintptr_t, const char* symbol, std::uintptr_t, std::uintptr_t)
{
    if (!symbol) return;
    int status = 0;
    const std::unique_ptr<char, decltype(&std::free)> readable(abi::__cxa_demangle(symbol, nullptr, nullptr, &status),
                                                               &std::free);
    *static_cast<std::string*>(name) = status == 0 ? readable.get() : symbol;
}

// Called for inlined functions first, beginning with the innermost. Only these are listed with their lines.
int AddLine(void* text, std::uintptr_t place, const char* file, int line, const char* function)
{
    if (!file) return 0;
    std::string name = function ? function : "";
    if (!function) backtrace_syminfo(State(), place, NameFunction, Ignore, &name);
    const std::string_view source = InProject(file);
    if (source.starts_with("src/engine/Log.") || source.starts_with("src/engine/CallStack.")) return 0;
    *static_cast<std::string*>(text) += fmt::format("{} ({}:{})\n", name, source, line);
    return name == "main";
}
} // namespace

CallStack CallStack::Here()
{
    std::array<void*, kMostCalls> calls;
    const int count = backtrace(calls.data(), kMostCalls);
    CallStack stack;
    stack.m_calls.assign(calls.begin(), calls.begin() + count);
    return stack;
}

std::string CallStack::Text() const
{
    std::string text;
    for (void* const call : m_calls) {
        // The stack contains return addresses, and the call is just before them.
        const std::uintptr_t place = reinterpret_cast<std::uintptr_t>(call) - 1;
        if (backtrace_pcinfo(State(), place, AddLine, Ignore, &text)) break;
    }
    return text;
}

} // namespace kelmor
