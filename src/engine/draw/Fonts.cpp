#include "engine/draw/Fonts.h"

#include "engine/draw/Theme.h"

#include <chrono>
#include <fontconfig/fontconfig.h>
#include <future>
#include <pango/pangocairo.h>

namespace kelmor
{

namespace
{
std::future<void> s_load;
bool s_ready = false;
bool s_dontWait = false;
int s_edition = 0;
std::string s_language;

void LoadFonts()
{
    FcInit();
    // Each thread needs its own font map. This one only reads the files, so that the system caches them. The text has
    // characters of all scripts that need their own fonts.
    PangoFontMap* map = pango_cairo_font_map_new();
    PangoContext* context = pango_font_map_create_context(map);
    for (const char* family : {theme::kTextFont, theme::kTitleFont, theme::kDisplayFont}) {
        PangoLayout* layout = pango_layout_new(context);
        PangoFontDescription* font = pango_font_description_from_string(family);
        pango_layout_set_font_description(layout, font);
        pango_layout_set_text(layout, "A я א ا अ ไ 漢 あ 한 ★ 🐺", -1);
        pango_layout_get_size(layout, nullptr, nullptr);
        pango_font_description_free(font);
        g_object_unref(layout);
    }
    g_object_unref(context);
    g_object_unref(map);
}
} // namespace

void Fonts::Load()
{
    if (!s_ready && !s_load.valid()) s_load = std::async(std::launch::async, LoadFonts);
}

bool Fonts::AreReady()
{
    if (s_ready) return true;
    Load();
    if (s_dontWait && s_load.wait_for(std::chrono::seconds(0)) != std::future_status::ready) return false;
    s_load.get();
    s_ready = true;
    ++s_edition;
    return true;
}

void Fonts::DontWait(bool dontWait) { s_dontWait = dontWait; }
int Fonts::Edition()
{
    if (s_dontWait && s_load.valid()) AreReady(); // the fonts may be ready now
    return s_edition;
}

void Fonts::SetLanguage(const std::string& code)
{
    if (code == s_language) return;
    s_language = code;
    ++s_edition;
    if (s_ready) pango_context_set_language(Context(), pango_language_from_string(code.c_str()));
}

_PangoContext* Fonts::Context()
{
    static PangoContext* const context = [] {
        PangoContext* made = pango_font_map_create_context(pango_cairo_font_map_get_default());
        // Sizes must not depend on the resolution, so they aren't rounded to pixels.
        cairo_font_options_t* options = cairo_font_options_create();
        cairo_font_options_set_hint_style(options, CAIRO_HINT_STYLE_NONE);
        cairo_font_options_set_hint_metrics(options, CAIRO_HINT_METRICS_OFF);
        cairo_font_options_set_antialias(options, CAIRO_ANTIALIAS_GRAY);
        pango_cairo_context_set_font_options(made, options);
        cairo_font_options_destroy(options);
        pango_cairo_context_set_resolution(made, 96);
        pango_context_set_round_glyph_positions(made, FALSE);
        if (!s_language.empty()) pango_context_set_language(made, pango_language_from_string(s_language.c_str()));
        return made;
    }();
    return context;
}

} // namespace kelmor
