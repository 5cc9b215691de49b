#include "widgets/core/gtk_calls.h"

#include <gtk/gtk.h>
#include <wx/bitmap.h>
#include <wx/dcmemory.h>
#include <wx/graphics.h>
#include <wx/window.h>

namespace qwx::gtk {

void useX11() {
    gdk_set_allowed_backends("x11");
}

void showMenuIcons() {
    g_object_set(gtk_settings_get_default(), "gtk-menu-images", TRUE, nullptr);
}

void useThemeVariant(ThemeMode mode) {
    constexpr const char* prefersDark = "gtk-application-prefer-dark-theme";
    auto* settings = gtk_settings_get_default();
    if (mode == ThemeMode::Native) {
        gtk_settings_reset_property(settings, prefersDark);
    } else {
        g_object_set(settings, prefersDark, mode == ThemeMode::Dark, nullptr);
    }
    g_object_notify(G_OBJECT(settings), "gtk-theme-name"); // the toolkit forgets the old colours only then
}

void setStyleSheet(const std::string& css) {
    static GtkCssProvider* const provider = [] {
        auto* made = gtk_css_provider_new();
        gtk_style_context_add_provider_for_screen(gdk_screen_get_default(), GTK_STYLE_PROVIDER(made),
                                                  GTK_STYLE_PROVIDER_PRIORITY_APPLICATION);
        return made;
    }();
    gtk_css_provider_load_from_data(provider, css.data(), static_cast<gssize>(css.size()), nullptr);
}

wxBitmap paintWindow(wxWindow& window, const wxColour& background) {
    wxBitmap bitmap;
    const double scale = window.GetContentScaleFactor();
    if (!bitmap.CreateWithDIPSize(window.GetSize(), scale, 24)) return {};
    wxMemoryDC dc(bitmap);
    dc.SetBackground(background);
    dc.Clear();
    auto* context = static_cast<cairo_t*>(dc.GetImpl()->GetCairoContext());
    gtk_widget_draw(window.GetHandle(), context);
    dc.SelectObject(wxNullBitmap);
    return bitmap;
}

void letClicksThrough(wxWindow& window) {
    auto* nothing = cairo_region_create();
    gtk_widget_input_shape_combine_region(window.GetHandle(), nothing);
    cairo_region_destroy(nothing);
}

} // namespace qwx::gtk
