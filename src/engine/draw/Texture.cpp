#include "engine/draw/Texture.h"

#include "engine/FieldText.h"
#include "engine/Log.h"
#include "engine/Resources.h"
#include "engine/draw/Canvas.h"
#include "engine/draw/Emblem.h"

#include <filesystem>
#include <set>

namespace kelmor
{
namespace
{
int s_edition = 0;
}

// A name without a folder can also be that of a sprite.
bool ReadField(const FieldText& text, TexturePtr& texture)
{
    texture = Texture::From(LoadResource(text.Text(), "Texture2D"));
    if (!texture && text.Text().find('/') == std::string::npos) texture = Atlas::Default()->Find(text.Text());
    return texture || text.Refuse("there is no picture '" + text.Text() + "'");
}

TexturePtr Texture::From(const AssetPtr& asset)
{
    if (!asset) return nullptr;
    static std::map<const Asset*, std::pair<std::weak_ptr<const Asset>, std::weak_ptr<const Texture>>> known;
    auto& [holder, made] = known[asset.get()];
    if (holder.lock() == asset)
        if (TexturePtr texture = made.lock()) return texture;
    std::erase_if(known, [&](const auto& entry) { return entry.first != asset.get() && entry.second.second.expired(); });
    PictureRef picture = Picture::Read(asset->bytes);
    if (!picture) LogWarning("{}{} is no PNG file of at most 8192 pixels", asset->name, asset->extension);
    const auto texture = std::make_shared<Texture>(asset->name, std::move(picture));
    holder = asset;
    made = texture;
    return texture;
}

Vec2 Texture::Size() const { return m_picture ? Vec2(m_picture->Width(), m_picture->Height()) : Vec2(100, 100); }

void Texture::Paint(Canvas& canvas, const Rect& to) const
{
    if (m_picture)
        canvas.Draw(m_picture, to);
    else
        PaintEmblem(canvas, m_name, to);
}

void Atlas::AddFolder(const std::string& folder)
{
    std::error_code failure;
    for (const auto& file : std::filesystem::directory_iterator(folder, failure))
        if (file.path().extension() == ".png") {
            // The file is read when the picture is first shown.
            m_files.insert_or_assign(file.path().stem().string(), file.path());
        }
    if (failure) LogWarning("no pictures in '{}': {}", folder, failure.message());
}

void Atlas::Add(TexturePtr texture)
{
    m_textures.insert_or_assign(texture->Name(), std::move(texture));
    ++s_edition;
}

bool Atlas::Has(std::string_view name) const
{
    return !name.empty() && (m_open || m_textures.contains(name) || m_files.contains(name));
}

TexturePtr Atlas::Find(std::string_view name) const
{
    if (!Has(name)) return nullptr;
    if (const auto own = m_textures.find(name); own != m_textures.end()) return own->second;
    if (const auto file = m_files.find(name); file != m_files.end())
        return m_textures.emplace(name, std::make_shared<Texture>(file->first, Picture::Load(file->second))).first->second;
    if (const auto emblem = m_emblems.find(name); emblem != m_emblems.end()) return emblem->second;
    const std::string wanted(name);
    if (TexturePtr found = m_elsewhere ? m_elsewhere(wanted) : nullptr) return found;
    return m_emblems.emplace(wanted, std::make_shared<Texture>(wanted)).first->second;
}

void Atlas::LookElsewhere(Elsewhere elsewhere)
{
    m_elsewhere = std::move(elsewhere);
    LookAgain([](const std::string&) { return true; });
}

void Atlas::LookAgain(const std::function<bool(const std::string& name)>& mayHaveCome)
{
    if (std::erase_if(m_emblems, [&](const auto& emblem) { return mayHaveCome(emblem.first); }) > 0) ++s_edition;
}

int Atlas::Edition() { return s_edition; }

std::vector<std::string> Atlas::Names(std::string_view prefix) const
{
    std::set<std::string> names;
    for (const auto& [name, file] : m_files)
        if (name.starts_with(prefix)) names.insert(name);
    for (const auto& [name, texture] : m_textures)
        if (name.starts_with(prefix) && !texture->IsEmblem()) names.insert(name);
    return {names.begin(), names.end()};
}

const std::shared_ptr<Atlas>& Atlas::Default()
{
    static const auto atlas = std::make_shared<Atlas>("Default", true);
    return atlas;
}

} // namespace kelmor
