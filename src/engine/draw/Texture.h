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

// A picture for sprites and texture widgets. If no picture with this name exists, it is drawn as an emblem at any size.
class Texture
{
public:
    explicit Texture(std::string name, PictureRef picture = nullptr) : m_name(std::move(name)), m_picture(std::move(picture)) {}
    virtual ~Texture() = default;
    Texture(const Texture&) = delete;

    // Returns the texture for an asset of kind "Texture2D". All users share it. Returns null if the asset is null, and an
    // emblem if it is damaged.
    static TexturePtr From(const AssetPtr& asset);

    const std::string& Name() const { return m_name; }
    virtual bool IsEmblem() const { return !m_picture; }
    virtual Vec2 Size() const; // original size in units
    virtual void Paint(Canvas& canvas, const Rect& to) const;
    virtual PictureRef Finished(Vec2) const { return nullptr; } // the picture, if Paint would only copy it at this size
    Event<>& OnChanged() const { return m_changed; }            // raised when the picture changes, for example that of a camera

    const PictureRef& GetPicture() const { return m_picture; }

private:
    std::string m_name;
    PictureRef m_picture;
    mutable Event<> m_changed;
};

class FieldText;
bool ReadField(const FieldText& text, TexturePtr& texture); // the text is the path of one of the game's own resources

// A set of pictures. Sprites select them by name.
class Atlas
{
public:
    // An open atlas finds a picture for every name: its own, else one from `Elsewhere`, else an emblem.
    explicit Atlas(std::string name, bool open = false) : m_name(std::move(name)), m_open(open) {}
    void AddFolder(const std::string& folder); // adds all PNG files; the names don't contain the extension
    void Add(TexturePtr texture);
    using Elsewhere = std::function<TexturePtr(const std::string& name)>; // null if there is none yet
    void LookElsewhere(Elsewhere elsewhere);
    // Call this when new pictures may be available. Replaces the emblems that were shown for these names.
    void LookAgain(const std::function<bool(const std::string& name)>& mayHaveCome);
    static int Edition(); // changes when the picture for any name has changed

    const std::string& Name() const { return m_name; }
    bool Has(std::string_view name) const;
    TexturePtr Find(std::string_view name) const;                  // null if there is none
    std::vector<std::string> Names(std::string_view prefix) const; // sorted; an open atlas only lists its own pictures

    // The atlas for sprites. It is open, so that names without a picture show something.
    static const std::shared_ptr<Atlas>& Default();

private:
    std::string m_name;
    bool m_open;
    Elsewhere m_elsewhere;
    std::map<std::string, std::string, std::less<>> m_files;
    mutable std::map<std::string, TexturePtr, std::less<>> m_textures; // own pictures that have been used
    mutable std::map<std::string, TexturePtr, std::less<>> m_emblems;
};

} // namespace kelmor
