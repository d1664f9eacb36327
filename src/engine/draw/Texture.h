#pragma once

#include "engine/Bundle.h"
#include "engine/Event.h"
#include "engine/Rect.h"
#include "engine/draw/Picture.h"

#include <functional>
#include <map>
#include <memory>
#include <string>

namespace kelmor
{

class Canvas;
class Texture;
using TexturePtr = std::shared_ptr<const Texture>;

// What sprites and texture widgets show: a picture by name. A name without a picture is drawn as an emblem, sharp at any
// size, until there is one.
class Texture
{
public:
    explicit Texture(std::string name, PictureRef picture = nullptr) : m_name(std::move(name)), m_picture(std::move(picture)) {}
    virtual ~Texture() = default;
    Texture(const Texture&) = delete;

    // An asset of kind "Texture2D"; everybody gets the same one. Null without an asset, an emblem if it is damaged.
    static TexturePtr From(const AssetPtr& asset);

    const std::string& Name() const { return m_name; }
    virtual bool IsEmblem() const { return !m_picture; }
    virtual Vec2 Size() const; // of its own, in units
    virtual void Paint(Canvas& canvas, const Rect& to) const;
    Event<>& OnChanged() const { return m_changed; } // it looks different: what a camera sees does

    const PictureRef& GetPicture() const { return m_picture; }

private:
    std::string m_name;
    PictureRef m_picture;
    mutable Event<> m_changed;
};

class FieldText;
bool ReadField(const FieldText& text, TexturePtr& texture); // by its path among the game's own resources

// A set of pictures that sprites choose from by name.
class Atlas
{
public:
    // An open atlas has something for every name: its own picture, else one from elsewhere, else an emblem.
    explicit Atlas(std::string name, bool open = false) : m_name(std::move(name)), m_open(open) {}
    void AddFolder(const std::string& folder); // every PNG file, by its name without the extension
    void Add(TexturePtr texture);
    using Elsewhere = std::function<TexturePtr(const std::string& name)>; // null: there is none, for now
    void LookElsewhere(Elsewhere elsewhere);
    // Some may have come: the emblems shown for such names are drawn anew.
    void LookAgain(const std::function<bool(const std::string& name)>& mayHaveCome);
    static int Edition(); // another one when a name's picture has changed

    const std::string& Name() const { return m_name; }
    bool Has(std::string_view name) const;
    TexturePtr Find(std::string_view name) const;                  // null if it hasn't one
    std::vector<std::string> Names(std::string_view prefix) const; // in order; an open atlas tells those it was given

    // What sprites show. Open: as long as the game lacks art, every name shows something.
    static const std::shared_ptr<Atlas>& Default();

private:
    std::string m_name;
    bool m_open;
    Elsewhere m_elsewhere;
    std::map<std::string, std::string, std::less<>> m_files;
    mutable std::map<std::string, TexturePtr, std::less<>> m_textures; // its own that have been shown
    mutable std::map<std::string, TexturePtr, std::less<>> m_emblems;
};

} // namespace kelmor
