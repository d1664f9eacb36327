#include "net/NetworkProbe.h"

#include "config/Configurations.h"
#include "config/WaitSetting.h"
#include "engine/Engine.h"
#include "engine/Guard.h"
#include "engine/Log.h"
#include "engine/Object.h"
#include "engine/Web.h"

namespace kelmor
{

static const WaitSetting kPrimaryDelay{"NetworkProbePrimaryServerAddrDelay", 0.1f, 10};

Outcome<NetworkProbe::Result> NetworkProbe::Begin(std::vector<std::string> urls, Options options)
{
    if (urls.empty()) {
        LogWarning("ProbeNetwork invalid URLs.");
        return {};
    }
    auto& probe = Object::Make("NetworkProbe").Add<NetworkProbe>();
    probe.GetObject().KeepOverScenes();
    probe.m_urls = std::move(urls);
    probe.m_options = std::move(options);
    const auto result = probe.m_result.GetOutcome();
    probe.ProbeNetwork();
    return result;
}

Process NetworkProbe::ProbeNetwork()
{
    Log("{} started.", m_options.name);
    for (int number = 1; number <= m_options.tryCount && !m_winner; ++number) {
        m_error.clear();
        const double begun = Clock::Real();
        for (int i = 0; i < std::ssize(m_urls); ++i) ProbeThread(i);
        co_await Until([&] { return m_winner || (m_options.timeout > 0 && Clock::Real() - begun >= m_options.timeout); });
        if (m_winner) break;
        LogWarning("{} timeout({}), Try[{}/{}].", m_options.name, m_options.timeout, number, m_options.tryCount);
        if (m_error.empty()) m_error = "Manual timeout.";
        co_await RealSeconds(m_options.retryInterval);
    }
    if (m_winner) {
        Log("{} done, index={}, {} bytes.", m_options.name, m_winner->index, m_winner->text.size());
        m_result.Resolve(*m_winner);
    } else {
        LogError("{} failed after {} retries.", m_options.name, m_options.tryCount);
        m_result.Resolve({.text = m_error});
    }
    GetObject().Destroy();
}

// Probes one address. Ends with the component, as soon as one server has answered.
Process NetworkProbe::ProbeThread(int index)
{
    const std::string url = m_urls[std::size_t(index)];
    if (index == 0 && !m_options.allAtOnce) co_await RealSeconds(kPrimaryDelay);
    const double begun = Clock::Real();
    Log("ProbeThread_{} ({}) started.", index, AddressForLog(url));
    bool hasEnded = false;
    const Guard abort = [&] {
        if (!hasEnded) Log("ProbeThread_{} ({}) abort.", index, AddressForLog(url));
    };
    const WebRequest request = co_await Fetch(url, {.timeout = m_options.timeout});
    hasEnded = true;
    if (request.Error() == "timeout") {
        LogWarning("ProbeThread_{} ({}) timeout({}).", index, AddressForLog(url), m_options.timeout);
    } else if (request.IsOk()) {
        Log("ProbeThread_{} ({}) done, cost {:.3f}s.", index, AddressForLog(url), Clock::Real() - begun);
        if (!m_winner) m_winner = {index, url, request.Text()};
    } else {
        LogWarning("ProbeThread_{} ({}) error: {}.", index, AddressForLog(url), request.Error());
        m_error = request.Error();
    }
}

} // namespace kelmor
