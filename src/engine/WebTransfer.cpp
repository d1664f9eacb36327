#include "engine/WebTransfer.h"

#include "engine/Guard.h"
#include "engine/Text.h"

#include <condition_variable>
#include <curl/curl.h>
#include <mutex>
#include <set>
#include <thread>

namespace kelmor
{
namespace
{
constexpr double kTrickle = 1000; // minimum bytes per second

bool IsThisMachine(const std::string& address)
{
    CURLU* parts = curl_url();
    char* host = nullptr;
    curl_url_set(parts, CURLUPART_URL, address.c_str(), CURLU_GUESS_SCHEME);
    curl_url_get(parts, CURLUPART_HOST, &host, 0);
    const std::string name = host ? host : "";
    curl_free(host);
    curl_url_cleanup(parts);
    return name == "localhost" || name == "[::1]" || name.starts_with("127.");
}
} // namespace

// Runs curl's multi interface.
class WebThread
{
public:
    static WebThread& Get()
    {
        // Never destroyed, because static objects may contain requests that end later.
        static auto* thread = new WebThread;
        static const Guard atTheEnd = [] { thread->Stop(); };
        return *thread;
    }

    // Adds a transfer that has to be started or cancelled.
    void Look(std::shared_ptr<WebTransfer> transfer)
    {
        {
            const std::lock_guard lock(m_lock);
            m_changed.push_back(std::move(transfer));
        }
        curl_multi_wakeup(m_multi);
    }

    void WaitForAnEnd(double seconds)
    {
        std::unique_lock lock(m_lock);
        m_news.wait_for(lock, std::chrono::duration<double>(seconds), [this] { return m_ended; });
        m_ended = false;
    }

private:
    WebThread() : m_thread([this] { Run(); }) {}
    void Stop()
    {
        m_ending = true;
        curl_multi_wakeup(m_multi);
        m_thread.join();
        while (!m_running.empty()) LetGo(**m_running.begin());
    }
    static CURLM* MakeMulti()
    {
        curl_global_init(CURL_GLOBAL_DEFAULT);
        return curl_multi_init();
    }

    void Run()
    {
        while (!m_ending) {
            TakeChanges();
            int running = 0;
            curl_multi_perform(m_multi, &running);
            TakeEnded();
            curl_multi_poll(m_multi, nullptr, 0, 1000, nullptr); // returns early for data, time-outs and changes
        }
    }
    void TakeChanges();
    void TakeEnded();
    void End(WebTransfer& transfer);
    void LetGo(WebTransfer& transfer);

    CURLM* const m_multi = MakeMulti();
    std::atomic<bool> m_ending = false;
    std::set<std::shared_ptr<WebTransfer>> m_running;
    std::mutex m_lock;
    std::condition_variable m_news;
    std::vector<std::shared_ptr<WebTransfer>> m_changed;
    bool m_ended = false;
    std::thread m_thread;
};

struct WebTransfer::Inside
{
    CURL* easy = curl_easy_init();
    curl_slist* headers = nullptr;
    curl_mime* form = nullptr;

    ~Inside()
    {
        curl_easy_cleanup(easy);
        curl_slist_free_all(headers);
        curl_mime_free(form);
    }
    template <class Value>
    void Set(CURLoption option, Value value)
    {
        if (const CURLcode code = curl_easy_setopt(easy, option, value); code != CURLE_OK)
            throw std::runtime_error(curl_easy_strerror(code));
    }

    void SetHeader(const std::string& name, const std::string& value)
    {
        if ((name + value).find_first_of("\r\n") != std::string::npos) throw std::runtime_error("a header of two lines");
        // For empty headers curl requires a semicolon. With a colon it would omit the header.
        headers = curl_slist_append(headers, (value.empty() ? name + ";" : name + ": " + value).c_str());
    }

    void SetForm(const std::vector<FormField>& fields)
    {
        form = curl_mime_init(easy);
        for (const FormField& field : fields) {
            curl_mimepart* part = curl_mime_addpart(form);
            curl_mime_name(part, field.name.c_str());
            curl_mime_data(part, field.value.data(), field.value.size());
            if (!field.fileName.empty()) curl_mime_filename(part, field.fileName.c_str());
            if (!field.type.empty()) curl_mime_type(part, field.type.c_str());
        }
        Set(CURLOPT_MIMEPOST, form);
    }
};

void WebTransfer::Start()
{
    m_inside = std::make_unique<Inside>();
    Inside& inside = *m_inside;
    const auto& [address, options] = *m_order;
    inside.Set(CURLOPT_PRIVATE, this);
    inside.Set(CURLOPT_URL, address.c_str());
    inside.Set(CURLOPT_PROTOCOLS_STR, "http,https");
    inside.Set(CURLOPT_NOSIGNAL, 1L);
    inside.Set(CURLOPT_QUICK_EXIT, 1L); // otherwise dropping a request waits until its server's name has been looked up
    if (IsThisMachine(address)) inside.Set(CURLOPT_PROXY, ""); // a proxy can't reach servers on this machine

    for (const auto& [name, value] : options.headers) inside.SetHeader(name, value);
    // Otherwise a large body is delayed by a second, waiting for "100 Continue".
    inside.headers = curl_slist_append(inside.headers, "Expect:");
    // Otherwise curl calls the body a web form, and some servers try to read it as one.
    const auto isType = [](const auto& header) { return EqualsIgnoringCase(header.first, "Content-Type"); };
    if (options.body && std::ranges::none_of(options.headers, isType))
        inside.SetHeader("Content-Type", "application/octet-stream");
    inside.Set(CURLOPT_HTTPHEADER, inside.headers);
    if (!options.form.empty()) {
        inside.SetForm(options.form);
    } else if (options.body) {
        inside.Set(CURLOPT_POSTFIELDSIZE_LARGE, static_cast<curl_off_t>(options.body->size()));
        inside.Set(CURLOPT_POSTFIELDS, options.body->data());
    }

    using Take = std::size_t (*)(char*, std::size_t, std::size_t, void*);
    inside.Set(CURLOPT_WRITEDATA, this);
    inside.Set(CURLOPT_WRITEFUNCTION, static_cast<Take>([](char* bytes, std::size_t one, std::size_t size, void* self) {
                   auto& transfer = *static_cast<WebTransfer*>(self);
                   transfer.Heard();
                   transfer.m_tooLong = transfer.body.size() + size > transfer.m_order->options.largest;
                   if (transfer.m_tooLong) return std::size_t{0};
                   transfer.body.append(bytes, size);
                   transfer.m_received = std::ssize(transfer.body);
                   return size;
               }));
    inside.Set(CURLOPT_HEADERDATA, this);
    inside.Set(CURLOPT_HEADERFUNCTION, static_cast<Take>([](char* bytes, std::size_t one, std::size_t size, void* self) {
                   auto& transfer = *static_cast<WebTransfer*>(self);
                   transfer.Heard();
                   transfer.TakeHeader({bytes, size});
                   return size;
               }));
    using Watch = int (*)(CURL*, curl_infotype, char*, std::size_t, void*);
    inside.Set(CURLOPT_VERBOSE, 1L);
    inside.Set(CURLOPT_DEBUGDATA, this);
    inside.Set(CURLOPT_DEBUGFUNCTION,
               static_cast<Watch>([](CURL*, curl_infotype type, char* bytes, std::size_t size, void* self) {
                   const std::string_view text(bytes, size);
                   if (type == CURLINFO_HEADER_OUT && (text.starts_with("POST ") || text.starts_with("GET ")))
                       ++static_cast<WebTransfer*>(self)->timesSent;
                   return 0;
               }));
}

WebTransfer::WebTransfer(std::shared_ptr<const WebOrder> order) : m_order(std::move(order)) {}
WebTransfer::~WebTransfer() = default;

void WebTransfer::Begin() { WebThread::Get().Look(shared_from_this()); }

void WebTransfer::Drop()
{
    m_dropped = true;
    if (!m_over) WebThread::Get().Look(shared_from_this());
}

void WebTransfer::WaitForAnEnd(double seconds) { WebThread::Get().WaitForAnEnd(seconds); }

void WebTransfer::TakeHeader(std::string_view line)
{
    while (line.ends_with('\n') || line.ends_with('\r')) line.remove_suffix(1);
    if (line.starts_with("HTTP/")) {
        headers = {{"STATUS", std::string(line)}}; // removes the headers of an interim answer
        m_headed = false;
        return;
    }
    if (line.empty()) {
        m_headed = true;
        curl_off_t length = 0;
        curl_easy_getinfo(m_inside->easy, CURLINFO_CONTENT_LENGTH_DOWNLOAD_T, &length);
        m_length = length;
    }
    const std::size_t colon = line.find(':');
    if (colon == std::string_view::npos) return;
    const std::string name = ToUpper(Trim(line.substr(0, colon)));
    const std::string_view value = Trim(line.substr(colon + 1));
    if (name == "STATUS") return; // reserved for the status line
    const auto [header, fresh] = headers.try_emplace(name, value);
    // Several cookies are separated by semicolons, as in a request.
    if (!fresh) header->second.append(name == "SET-COOKIE" ? "; " : ", ").append(value);
}

double WebTransfer::Progress() const
{
    const std::int64_t length = m_length;
    return length > 0 ? std::min(1.0, static_cast<double>(m_received) / static_cast<double>(length)) : 0;
}

bool WebTransfer::IsWorthWaiting(double patience) const
{
    const auto since = [](std::chrono::steady_clock::time_point time) {
        return std::chrono::duration<double>(std::chrono::steady_clock::now() - time).count();
    };
    const double age = since(m_begun);
    return !m_over && since(m_heard) < patience && (age < patience || static_cast<double>(m_received) > age * kTrickle);
}

void WebTransfer::TakeResult(int code)
{
    long status = 0;
    curl_easy_getinfo(m_inside->easy, CURLINFO_RESPONSE_CODE, &status);
    if (code == CURLE_OK && !m_headed) code = CURLE_PARTIAL_FILE; // curl accepts incomplete headers as an empty answer
    if (m_tooLong) {
        error = "longer than " + std::to_string(m_order->options.largest) + " bytes";
    } else if (code != CURLE_OK) {
        error = curl_easy_strerror(static_cast<CURLcode>(code));
    } else if (status < 200 || status > 299) {
        const std::string& line = headers["STATUS"];
        error = line.substr(std::min(line.find(' '), line.size() - 1) + 1); // "404 Not Found"
    }
}

void WebThread::TakeChanges()
{
    std::vector<std::shared_ptr<WebTransfer>> changed;
    {
        const std::lock_guard lock(m_lock);
        changed.swap(m_changed);
    }
    for (const auto& transfer : changed) {
        if (transfer->m_dropped) {
            LetGo(*transfer);
            continue;
        }
        try {
            transfer->Start();
            curl_multi_add_handle(m_multi, transfer->m_inside->easy);
            m_running.insert(transfer);
        } catch (const std::exception& failure) {
            transfer->error = failure.what();
            End(*transfer);
        }
    }
}

void WebThread::TakeEnded()
{
    int left = 0;
    while (const CURLMsg* message = curl_multi_info_read(m_multi, &left)) {
        if (message->msg != CURLMSG_DONE) continue;
        WebTransfer* transfer = nullptr;
        curl_easy_getinfo(message->easy_handle, CURLINFO_PRIVATE, &transfer);
        transfer->TakeResult(message->data.result);
        End(*transfer);
    }
}

void WebThread::End(WebTransfer& transfer)
{
    const auto alive = transfer.shared_from_this();
    LetGo(transfer);
    const std::lock_guard lock(m_lock);
    transfer.m_over = true;
    m_ended = true;
    m_news.notify_all();
}

void WebThread::LetGo(WebTransfer& transfer)
{
    if (transfer.m_inside) curl_multi_remove_handle(m_multi, transfer.m_inside->easy);
    transfer.m_inside.reset();
    m_running.erase(transfer.shared_from_this());
}

} // namespace kelmor
