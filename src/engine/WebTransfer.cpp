#include "engine/WebTransfer.h"

#include "engine/Text.h"

#include <curl/curl.h>

namespace kelmor
{
namespace
{
constexpr std::size_t kLargestAnswer = std::size_t{1} << 30;

CURLM* Multi()
{
    static CURLM* multi = [] {
        curl_global_init(CURL_GLOBAL_DEFAULT);
        return curl_multi_init();
    }();
    return multi;
}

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

struct WebTransfer::Inside
{
    CURL* easy = curl_easy_init();
    curl_slist* headers = nullptr;
    curl_mime* form = nullptr;

    ~Inside()
    {
        curl_multi_remove_handle(Multi(), easy);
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
        // curl's way to send an empty one; with a colon it would leave the header out.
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

WebTransfer::WebTransfer(const std::string& address, const FetchOptions& options) : m_inside(std::make_unique<Inside>())
{
    Inside& inside = *m_inside;
    inside.Set(CURLOPT_PRIVATE, this);
    inside.Set(CURLOPT_URL, address.c_str());
    inside.Set(CURLOPT_PROTOCOLS_STR, "http,https");
    inside.Set(CURLOPT_NOSIGNAL, 1L);
    if (IsThisMachine(address)) inside.Set(CURLOPT_PROXY, ""); // a proxy would look for the server on its own machine

    for (const auto& [name, value] : options.headers) inside.SetHeader(name, value);
    inside.headers = curl_slist_append(inside.headers, "Expect:"); // or a large body waits a second for an unneeded "go on"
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
                   transfer.m_heard = std::chrono::steady_clock::now();
                   if (transfer.body.size() + size > kLargestAnswer) return std::size_t{0};
                   transfer.body.append(bytes, size);
                   return size;
               }));
    inside.Set(CURLOPT_HEADERDATA, this);
    inside.Set(CURLOPT_HEADERFUNCTION, static_cast<Take>([](char* bytes, std::size_t one, std::size_t size, void* self) {
                   auto& transfer = *static_cast<WebTransfer*>(self);
                   transfer.m_heard = std::chrono::steady_clock::now();
                   transfer.TakeHeader({bytes, size});
                   return size;
               }));
    curl_multi_add_handle(Multi(), inside.easy);
}

WebTransfer::~WebTransfer() = default;

void WebTransfer::TakeHeader(std::string_view line)
{
    while (line.ends_with('\n') || line.ends_with('\r')) line.remove_suffix(1);
    if (line.starts_with("HTTP/")) {
        headers = {{"STATUS", std::string(line)}}; // what came before was an interim answer
        m_headed = false;
        return;
    }
    m_headed |= line.empty();
    const std::size_t colon = line.find(':');
    if (colon == std::string_view::npos) return;
    const std::string name = ToUpper(Trim(line.substr(0, colon)));
    const std::string_view value = Trim(line.substr(colon + 1));
    if (name == "STATUS") return; // that place is taken
    const auto [header, fresh] = headers.try_emplace(name, value);
    // Cookies are sent back as they came, and there a semicolon stands between them.
    if (!fresh) header->second.append(name == "SET-COOKIE" ? "; " : ", ").append(value);
}

double WebTransfer::Progress() const
{
    curl_off_t length = 0;
    curl_easy_getinfo(m_inside->easy, CURLINFO_CONTENT_LENGTH_DOWNLOAD_T, &length);
    return length > 0 ? std::min(1.0, static_cast<double>(body.size()) / static_cast<double>(length)) : 0;
}

double WebTransfer::SilentFor() const
{
    return std::chrono::duration<double>(std::chrono::steady_clock::now() - m_heard).count();
}

void WebTransfer::End(int code)
{
    over = true;
    long status = 0;
    curl_easy_getinfo(m_inside->easy, CURLINFO_RESPONSE_CODE, &status);
    if (code == CURLE_OK && !m_headed) code = CURLE_PARTIAL_FILE; // curl takes half a head for an empty answer
    if (code != CURLE_OK) {
        error = curl_easy_strerror(static_cast<CURLcode>(code));
    } else if (status < 200 || status > 299) {
        const std::string& line = headers["STATUS"];
        error = line.substr(std::min(line.find(' '), line.size() - 1) + 1); // "404 Not Found"
    }
}

void WebTransfer::MoveAll(int milliseconds)
{
    int running = 0, left = 0;
    if (milliseconds > 0) curl_multi_poll(Multi(), nullptr, 0, milliseconds, nullptr);
    curl_multi_perform(Multi(), &running);
    while (const CURLMsg* message = curl_multi_info_read(Multi(), &left)) {
        if (message->msg != CURLMSG_DONE) continue;
        const CURLcode code = message->data.result;
        WebTransfer* transfer = nullptr;
        curl_easy_getinfo(message->easy_handle, CURLINFO_PRIVATE, &transfer);
        transfer->End(code);
    }
}

} // namespace kelmor
