#include "engine/SecretStore.h"

#include "engine/Files.h"
#include "engine/Log.h"

#include <array>
#include <memory>
#include <nlohmann/json.hpp>
#include <openssl/evp.h>
#include <openssl/rand.h>
#include <optional>

namespace kelmor
{
namespace
{
// An entry has a nonce, a tag and text encrypted with AES-256-GCM, in hexadecimal digits. The tag also covers the entry's name,
// so entries can't be exchanged.
constexpr std::size_t kKeySize = 32, kNonceSize = 12, kTagSize = 16;
using Bytes = std::basic_string<unsigned char>;
using Cipher = std::unique_ptr<EVP_CIPHER_CTX, decltype(&EVP_CIPHER_CTX_free)>;

const unsigned char* Raw(std::string_view text) { return reinterpret_cast<const unsigned char*>(text.data()); }
int Size(std::string_view text) { return static_cast<int>(text.size()); }

std::string ToHex(std::string_view bytes)
{
    std::string digits;
    for (const char byte : bytes) digits += fmt::format("{:02x}", static_cast<unsigned char>(byte));
    return digits;
}

std::string FromHex(std::string_view digits)
{
    std::string bytes(digits.size() / 2, '\0');
    std::size_t size = 0;
    const bool whole = OPENSSL_hexstr2buf_ex(reinterpret_cast<unsigned char*>(bytes.data()), bytes.size(), &size,
                                             std::string(digits).c_str(), '\0') == 1;
    return whole && size == bytes.size() ? bytes : std::string();
}

std::string Random(std::size_t size)
{
    std::string bytes(size, '\0');
    if (RAND_bytes(reinterpret_cast<unsigned char*>(bytes.data()), static_cast<int>(size)) != 1)
        throw std::runtime_error("no random numbers for a key");
    return bytes;
}

std::string KeyPath() { return Files::KeyFolder() + "/secrets.key"; }
std::string StorePath() { return Files::Folder() + "/secrets.json"; }

std::optional<std::string> ReadKey()
{
    auto key = ReadFile(KeyPath());
    if (key && key->size() != kKeySize) {
        LogError("the key of the protected store is damaged");
        key.reset();
    }
    return key;
}

std::optional<std::string> Encrypt(std::string_view key, std::string_view name, std::string_view secret)
{
    const std::string nonce = Random(kNonceSize);
    std::string text(secret.size(), '\0'), tag(kTagSize, '\0');
    const Cipher cipher(EVP_CIPHER_CTX_new(), &EVP_CIPHER_CTX_free);
    auto* out = reinterpret_cast<unsigned char*>(text.data());
    int size = 0;
    const bool done = EVP_EncryptInit_ex(cipher.get(), EVP_aes_256_gcm(), nullptr, Raw(key), Raw(nonce)) == 1 &&
                      EVP_EncryptUpdate(cipher.get(), nullptr, &size, Raw(name), Size(name)) == 1 &&
                      EVP_EncryptUpdate(cipher.get(), out, &size, Raw(secret), Size(secret)) == 1 &&
                      EVP_EncryptFinal_ex(cipher.get(), out + size, &size) == 1 &&
                      EVP_CIPHER_CTX_ctrl(cipher.get(), EVP_CTRL_GCM_GET_TAG, kTagSize, tag.data()) == 1;
    if (!done) return {};
    return nonce + tag + text;
}

std::optional<std::string> Decrypt(std::string_view key, std::string_view name, std::string_view entry)
{
    if (entry.size() < kNonceSize + kTagSize) return {};
    const std::string_view nonce = entry.substr(0, kNonceSize), text = entry.substr(kNonceSize + kTagSize);
    std::string tag(entry.substr(kNonceSize, kTagSize)), secret(text.size(), '\0');
    const Cipher cipher(EVP_CIPHER_CTX_new(), &EVP_CIPHER_CTX_free);
    auto* out = reinterpret_cast<unsigned char*>(secret.data());
    int size = 0;
    const bool done = EVP_DecryptInit_ex(cipher.get(), EVP_aes_256_gcm(), nullptr, Raw(key), Raw(nonce)) == 1 &&
                      EVP_DecryptUpdate(cipher.get(), nullptr, &size, Raw(name), Size(name)) == 1 &&
                      EVP_DecryptUpdate(cipher.get(), out, &size, Raw(text), Size(text)) == 1 &&
                      EVP_CIPHER_CTX_ctrl(cipher.get(), EVP_CTRL_GCM_SET_TAG, kTagSize, tag.data()) == 1 &&
                      EVP_DecryptFinal_ex(cipher.get(), out + size, &size) == 1;
    if (!done) return {};
    return secret;
}

// Read from the disk each time, so that no secrets remain in memory. Secrets are few and rarely needed.
nlohmann::json ReadStore()
{
    auto json = nlohmann::json::parse(ReadFile(StorePath()).value_or("{}"), nullptr, false);
    if (json.is_object()) return json;
    LogError("the protected store is damaged and starts anew");
    return nlohmann::json::object();
}

std::optional<std::string> FindSecret(std::string_view key)
{
    const auto store = ReadStore();
    const auto entry = store.find(key);
    if (entry == store.end() || !entry->is_string()) return {};
    const auto masterKey = ReadKey();
    auto secret = masterKey ? Decrypt(*masterKey, key, FromHex(entry->get<std::string>())) : std::nullopt;
    if (!secret) LogError("the secret '{}' can't be read any more", key);
    return secret;
}
} // namespace

bool SecretStore::Has(std::string_view key) { return FindSecret(key).has_value(); }
std::string SecretStore::Get(std::string_view key) { return FindSecret(key).value_or(""); }

bool SecretStore::Set(std::string_view key, std::string_view secret)
{
    auto masterKey = ReadKey();
    if (!masterKey) {
        masterKey = Random(kKeySize);
        if (!ReplaceFile(KeyPath(), *masterKey)) return false;
    }
    const auto entry = Encrypt(*masterKey, key, secret);
    if (!entry) {
        LogError("the secret '{}' can't be encrypted", key);
        return false;
    }
    auto store = ReadStore();
    store[std::string(key)] = ToHex(*entry);
    return ReplaceFile(StorePath(), store.dump(2) + "\n");
}

void SecretStore::Delete(std::string_view key)
{
    auto store = ReadStore();
    if (store.erase(std::string(key)) > 0) ReplaceFile(StorePath(), store.dump(2) + "\n");
}

} // namespace kelmor
