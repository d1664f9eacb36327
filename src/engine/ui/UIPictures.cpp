#include "engine/ui/UIPictures.h"

#include "engine/Localisation.h"
#include "engine/Log.h"
#include "engine/Numbers.h"
#include "engine/draw/Fonts.h"
#include "engine/draw/Markup.h"
#include "engine/draw/Smooth.h"
#include "engine/draw/Tinted.h"
#include "engine/ui/UIRoot.h"

#include <set>

namespace kelmor
{

// ---- label

void UILabel::Describe(Type<Self>& type)
{
    type.Fields<&Self::m_text, &Self::m_key, &Self::m_look, &Self::m_overflow, &Self::m_maxLines, &Self::m_plain>();
}

void UILabel::FieldsSet()
{
    if (m_key.empty())
        TextChanged();
    else
        Say(Text(std::exchange(m_key, {})));
}

UILabel::UILabel() { SetSize({300, 40}); }

void UILabel::TextChanged()
{
    m_blockFor = -1;
    if (m_overflow == Overflow::Grow || m_overflow == Overflow::GrowHeight) {
        m_grows = true;
        const Vec2 printed = PrintedSize();
        SetSize({m_overflow == Overflow::Grow ? printed.x : Width(), printed.y});
        m_grows = false;
    }
    Changed();
}

void UILabel::SizeChanged()
{
    if (!m_grows) TextChanged();
}

void UILabel::SetText(std::string text)
{
    m_words = {};
    if (text == m_text && !m_plain) return;
    m_text = std::move(text);
    m_plain = false;
    TextChanged();
}

void UILabel::Say(const Text& words)
{
    const bool listens = m_words.IsKey() && !m_words.IsEmpty();
    if (words.IsPlain()) {
        m_words = {};
        if (words.Key() == m_text && m_plain) return;
        m_text = words.Key();
        m_plain = true;
        return TextChanged();
    }
    SetText(words.Shown());
    m_words = words;
    if (!listens) On(Localisation::onChanged, &Self::LanguageChanged);
}

void UILabel::LanguageChanged()
{
    if (!m_words.IsEmpty()) Say(Text(m_words));
}

void UILabel::SetLook(const TextLook& look)
{
    if (look == m_look) return;
    m_look = look;
    TextChanged();
}
void UILabel::SetColor(const Color& color)
{
    TextLook look = m_look;
    look.color = color;
    SetLook(look);
}
void UILabel::SetFontSize(float size)
{
    TextLook look = m_look;
    look.size = size;
    SetLook(look);
}
void UILabel::SetAlign(Align align)
{
    TextLook look = m_look;
    look.align = align;
    SetLook(look);
}

void UILabel::SetOverflow(Overflow overflow, int maxLines)
{
    m_overflow = overflow;
    m_maxLines = maxLines;
    TextChanged();
}

const TextBlock& UILabel::Block() const
{
    if (m_blockFor != Fonts::Edition()) {
        m_block = TextBlock(m_text, m_look, {Size(), m_overflow, m_maxLines, m_plain});
        m_blockFor = Fonts::Edition();
    }
    return m_block;
}

void UILabel::ShowOnly(int characters)
{
    if (characters == m_shown) return;
    m_shown = characters;
    Changed();
}

int UILabel::Characters() const
{
    const std::string text = m_plain ? m_text : StripMarkup(m_text);
    return static_cast<int>(std::count_if(text.begin(), text.end(), [](char byte) { return (byte & 0xC0) != 0x80; }));
}

void UILabel::Draw(Canvas& canvas, const Rect& area) const
{
    const TextBlock& block = Block();
    std::size_t shown = std::string::npos;
    if (m_shown >= 0) {
        const std::string text = m_plain ? m_text : StripMarkup(m_text);
        int characters = 0;
        for (shown = 0; shown < text.size(); ++shown)
            if ((text[shown] & 0xC0) != 0x80 && ++characters > m_shown) break;
    }
    DrawTinted(canvas, area, Tint(), 0, [&](Canvas& into, const Rect& room) {
        block.Draw(into, {room.x, room.y + (room.height - block.Size().y) / 2}, shown);
    });
}

// ---- sprite

void UISprite::Describe(Type<Self>& type)
{
    type.Fields<&Self::m_name, &Self::m_filling, &Self::m_border, &Self::m_share, &Self::m_grey>();
}

bool UISprite::SetName(std::string name)
{
    if (name != m_name) {
        m_name = std::move(name);
        Changed();
    }
    return Atlas::Default()->Has(m_name);
}

void UISprite::SetFillShare(float share)
{
    share = std::clamp(share, 0.0f, 1.0f);
    if (share == m_share) return;
    m_share = share;
    Changed();
}

void UISprite::SetGrey(bool grey)
{
    if (grey == m_grey) return;
    m_grey = grey;
    Changed();
}

void UISprite::Draw(Canvas& canvas, const Rect& area) const
{
    const TexturePtr texture = Atlas::Default()->Find(m_name);
    if (!texture) return;
    DrawTinted(canvas, area, Tint(), m_grey ? 1 : 0, [&](Canvas& into, const Rect& room) {
        const auto kept = into.Keep();
        switch (m_filling) {
        case Filling::LeftToRight:
            into.Clip(Rect{room.x, room.y, room.width * m_share, room.height});
            break;
        case Filling::BottomToTop:
            into.Clip(Rect{room.x, room.y + room.height * (1 - m_share), room.width, room.height * m_share});
            break;
        case Filling::Round:
            if (m_share < 1) {
                const float far = room.width + room.height;
                into.Clip(Shape()
                              .From(room.Center())
                              .To(room.Center() - Vec2(0, far))
                              .Arc(room.Center(), far, -90, -90 + 360 * m_share)
                              .Close());
            }
            break;
        case Filling::Framed:
            if (texture->GetPicture()) {
                into.DrawFramed(*texture->GetPicture(), m_border, room);
                return;
            }
            break;
        case Filling::Tiled: {
            const Vec2 tile = glm::max(texture->Size(), Vec2(1));
            into.Clip(room);
            for (float y = 0; y < room.height; y += tile.y)
                for (float x = 0; x < room.width; x += tile.x) texture->Paint(into, {room.x + x, room.y + y, tile.x, tile.y});
            return;
        }
        case Filling::Plain:
            break;
        }
        texture->Paint(into, room);
    });
}

// ---- texture, surface

void UITexture::Describe(Type<Self>& type) { type.Fields<&Self::m_texture, &Self::m_material>(); }

void UITexture::SetTexture(TexturePtr texture)
{
    if (texture == m_texture) return;
    if (m_texture) Off(m_texture->OnChanged(), &Self::Changed);
    m_texture = std::move(texture);
    if (m_texture) On(m_texture->OnChanged(), &Self::Changed);
    Changed();
}

void UITexture::SetMaterial(MaterialPtr material)
{
    m_material = std::move(material);
    Changed();
}

// A small picture is enough for what is blurred.
static void PaintBlurred(Canvas& canvas, const Texture& texture, const Rect& area, float width)
{
    constexpr float kScale = 0.25f;
    const Vec2 size = glm::ceil(area.Size() * kScale);
    Picture small(static_cast<int>(size.x), static_cast<int>(size.y));
    {
        Canvas inner(small);
        texture.Paint(inner, {0, 0, size.x, size.y});
    }
    for (int i = 0; i < 2; ++i) Smooth(small, std::max(Round(width * kScale), 1));
    canvas.Draw(small, area);
}

void UITexture::Draw(Canvas& canvas, const Rect& area) const
{
    if (!m_texture) return;
    static const MaterialKey greyness{"_Grey"}, blur{"_Distance"};
    const float width = m_material ? m_material->Number(blur) : 0;
    const Color tint = m_material ? Tint() * m_material->GetColor(kMainColor) : Tint();
    DrawTinted(canvas, area, tint, m_material ? m_material->Number(greyness) : 0, [&](Canvas& into, const Rect& room) {
        width >= 1 ? PaintBlurred(into, *m_texture, room, width) : m_texture->Paint(into, room);
    });
}

PictureRef UITexture::Finished(Vec2 pixels) const
{
    return m_texture && !m_material && Tint() == kWhite ? m_texture->Finished(pixels) : nullptr;
}

void UIPlace::Describe(Type<Self>& type) { type.Fields<&Self::name>(); }

TexturePtr UIPlace::Of(const Object& object)
{
    for (const Object* above = &object; above; above = above->Parent())
        if (const auto* place = above->Get<UIPlace>()) {
            TexturePtr seen = place->name.empty() ? nullptr : Atlas::Default()->Find("place_" + place->name);
            if (!seen || seen->GetPicture()) return seen;
            static std::set<std::string> s_told;
            if (s_told.insert(place->name).second) LogWarning("there is no picture 'place_{}' for the background", place->name);
            return nullptr;
        }
    return nullptr;
}

void UISurface::Describe(Type<Self>& type) { type.Fields<&Self::surface>(); }

// In units. Wider surfaces that dim something cover the whole screen, smaller ones only a cell or a button.
constexpr float kWidestCell = 1920;

void UISurface::Enabled()
{
    UIWidget::Enabled();
    const bool isBackdrop = surface == theme::Surface::Backdrop;
    if (!isBackdrop && !(surface == theme::Surface::Dim && Width() > kWidestCell)) return;
    if (isBackdrop) SetTouchable(true); // because what it hides can't be tapped either
    On(UIRoot::OnScreenResized(), &Self::FillScreen);
    FillScreen();
}

void UISurface::Disabled()
{
    UIWidget::Disabled();
    Off(UIRoot::OnScreenResized(), &Self::FillScreen);
}

void UISurface::FillScreen()
{
    const UIRoot* root = UIRoot::Above(GetObject());
    if (!root) return;
    // Extends beyond the screen, because screens move in from below.
    const Vec2 size = Vec2(root->ActiveWidth(), root->ActiveHeight()) + Vec2(2 * theme::kMargin);
    SetSize(surface == theme::Surface::Dim ? glm::max(size, Size()) : size);
}

void UISurface::Draw(Canvas& canvas, const Rect& area) const
{
    theme::PaintSurface(canvas, surface, area);
    if (surface != theme::Surface::Backdrop) return;
    if (const TexturePtr place = UIPlace::Of(GetObject())) theme::PaintPlace(canvas, *place->GetPicture(), area);
}

} // namespace kelmor
