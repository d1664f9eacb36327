#pragma once

#include "engine/Material.h"
#include "engine/Words.h"
#include "engine/draw/TextBlock.h"
#include "engine/draw/Texture.h"
#include "engine/ui/UIWidget.h"

namespace kelmor
{

// Text, with markup unless it is plain: whatever players wrote is.
class UILabel : public UIWidget
{
    COMPONENT(UILabel)
    UILabel();

    const std::string& GetText() const { return m_text; }
    void SetText(std::string text); // ready to be shown: numbers, and what has been put together
    void SetText(const std::same_as<Text> auto& words) { Say(words); }

    const TextLook& Look() const { return m_look; }
    void SetLook(const TextLook& look);
    void SetColor(const Color& color);
    void SetFontSize(float size);
    void SetAlign(Align align);
    Overflow GetOverflow() const { return m_overflow; }
    void SetOverflow(Overflow overflow, int maxLines = 0);

    // So many characters of it are seen, the others have their place already. Below 0: all.
    void ShowOnly(int characters);
    int Characters() const;

    // How large the text comes out; known at once.
    Vec2 PrintedSize() const { return Block().Size(); }
    float PrintedFontSize() const { return Block().FontSize(); }
    void FontsChanged() override { TextChanged(); }

protected:
    void SizeChanged() override;
    void FieldsSet() override;

private:
    void Say(const Text& words);
    void TextChanged();
    void LanguageChanged();
    const TextBlock& Block() const;
    void Draw(Canvas& canvas, const Rect& area) const override;
    float Spill() const override { return 4; } // letters may stick out a little

    std::string m_text, m_key;
    Text m_words; // said again in another language
    TextLook m_look;
    Overflow m_overflow = Overflow::Shrink;
    int m_maxLines = 0;
    int m_shown = -1;
    bool m_plain = false;
    bool m_grows = false; // its own resizing
    mutable TextBlock m_block;
    mutable int m_blockFor = -1; // the fonts' edition; below 0: out of date
};

// A picture by name.
class UISprite : public UIWidget
{
    COMPONENT(UISprite)

    const std::string& Name() const { return m_name; }
    bool SetName(std::string name); // whether there is one; else it shows nothing

    enum class Filling
    {
        Plain,
        Framed,
        Tiled,
        LeftToRight,
        BottomToTop,
        Round
    };
    void SetFillShare(float share);
    void SetGrey(bool grey);

private:
    void Draw(Canvas& canvas, const Rect& area) const override;
    std::string m_name;
    Filling m_filling = Filling::Plain;
    Vec4 m_border{0};
    float m_share = 1;
    bool m_grey = false;
};

// A picture of its own, or what a camera sees.
class UITexture : public UIWidget
{
    COMPONENT(UITexture)

    const TexturePtr& GetTexture() const { return m_texture; }
    void SetTexture(TexturePtr texture);
    // Its colour tints the picture, its "_Grey" takes the colours out: 0 not at all, 1 wholly.
    void SetMaterial(MaterialPtr material);
    const MaterialPtr& GetMaterial() const { return m_material; }

private:
    void Draw(Canvas& canvas, const Rect& area) const override;
    TexturePtr m_texture;
    MaterialPtr m_material;
};

// Where a screen belongs. Backdrops below this object show a quiet picture of that place: "place_emporium" for the name
// "emporium". Without such a picture they show none.
class UIPlace : public Component
{
    COMPONENT(UIPlace)
    std::string name;
    static TexturePtr Of(const Object& object);
};

// A surface of the theme: the panel behind a dialog, the hollow of a list. A backdrop is as large as the screen by itself.
class UISurface : public UIWidget
{
    COMPONENT(UISurface)
    theme::Surface surface = theme::Surface::Panel;

protected:
    void Enabled() override;
    void Disabled() override;

private:
    void FillScreen();
    void Draw(Canvas& canvas, const Rect& area) const override;
    float Spill() const override { return surface <= theme::Surface::TopShade ? 0 : 12; } // none where no edge is seen
    bool IsOpaque() const override { return surface == theme::Surface::Backdrop; }
};

} // namespace kelmor
