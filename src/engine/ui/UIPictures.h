#pragma once

#include "engine/Material.h"
#include "engine/Words.h"
#include "engine/draw/TextBlock.h"
#include "engine/draw/Texture.h"
#include "engine/ui/UIWidget.h"

namespace kelmor
{

// A text. Markup is interpreted unless the text is plain. Texts from players must be plain.
class UILabel : public UIWidget
{
    COMPONENT(UILabel)
    UILabel();

    const std::string& GetText() const { return m_text; }
    void SetText(std::string text); // sets a finished text, such as a number or a text composed by code
    void SetText(const std::same_as<Text> auto& words) { Say(words); }

    const TextLook& Look() const { return m_look; }
    void SetLook(const TextLook& look);
    void SetColor(const Color& color);
    void SetFontSize(float size);
    void SetAlign(Align align);
    Overflow GetOverflow() const { return m_overflow; }
    void SetOverflow(Overflow overflow, int maxLines = 0);

    // Shows only the first characters, without changing the positions of the others. Negative: all.
    void ShowOnly(int characters);
    int Characters() const;

    // Size of the drawn text. It is available at once.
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
    float Spill() const override { return 4; } // letters may extend slightly beyond the edges

    std::string m_text, m_key;
    Text m_words; // kept to update the text when the language changes
    TextLook m_look;
    Overflow m_overflow = Overflow::Shrink;
    int m_maxLines = 0;
    int m_shown = -1;
    bool m_plain = false;
    bool m_grows = false; // set while the label resizes itself
    mutable TextBlock m_block;
    mutable int m_blockFor = -1; // Fonts::Edition for which the text was measured; negative: outdated
};

// A picture from the atlas.
class UISprite : public UIWidget
{
    COMPONENT(UISprite)

    const std::string& Name() const { return m_name; }
    bool SetName(std::string name); // returns false and shows nothing if there is no such picture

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

// A texture, which may be the picture of a camera.
class UITexture : public UIWidget
{
    COMPONENT(UITexture)

    const TexturePtr& GetTexture() const { return m_texture; }
    void SetTexture(TexturePtr texture);
    // The material's colour tints the picture. Its value "_Grey" removes the colours: 0 not at all, 1 completely.
    void SetMaterial(MaterialPtr material);
    const MaterialPtr& GetMaterial() const { return m_material; }

private:
    void Draw(Canvas& canvas, const Rect& area) const override;
    PictureRef Finished(Vec2 pixels) const override;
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

// A surface of the theme, such as the panel behind a dialog or the background of a list. A backdrop always fills the screen,
// and so does the dimming behind a dialog.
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
    // 0 for surfaces without visible edges.
    float Spill() const override { return surface <= theme::Surface::TopShade ? 0 : 12; }
    float Hides() const override
    {
        return surface == theme::Surface::Backdrop ? 1 : surface == theme::Surface::Dim ? theme::kDim.a : 0;
    }
};

} // namespace kelmor
