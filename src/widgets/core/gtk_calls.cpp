/*
 * Reaches past wxWidgets to GTK 3 for settings, style sheets, tooltips, painting and
 * window-manager hints. The functions work either on the settings, screen and classes of the whole
 * process or on the GTK widget behind one wxWindow. What must outlive a call is kept in function
 * statics, in a flag of this namespace, or as data on the widget. useX11 has to run before GTK
 * opens its display.
 */
#include "widgets/core/gtk_calls.h"

#include <utility>

#include <gtk/gtk.h>
#include <wx/bitmap.h>
#include <wx/dcmemory.h>
#include <wx/graphics.h>
#include <wx/window.h>

namespace qwx::gtk {

namespace {

bool nativeToolTips = true;

// Takes the place of GtkWidget's class handler. With the flag off it answers false without
// chaining, so GTK has nothing to show.
gboolean answerToolTip(GtkWidget* widget, int x, int y, gboolean byKeyboard, GtkTooltip* toolTip) {
    gboolean isShown = false;
    if (nativeToolTips) g_signal_chain_from_overridden_handler(widget, x, y, byKeyboard, toolTip, &isShown);
    return isShown;
}

} // namespace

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
        // A reset drops the program's own choice, whereas setting FALSE would force the light
        // variant.
        gtk_settings_reset_property(settings, prefersDark);
    } else {
        g_object_set(settings, prefersDark, mode == ThemeMode::Dark, nullptr);
    }
    g_object_notify(G_OBJECT(settings), "gtk-theme-name"); // the toolkit forgets the old colours only then
}

void setStyleSheet(const std::string& css) {
    // Made on the first call and reloaded by later ones, so a new sheet replaces the last instead
    // of adding to it.
    static GtkCssProvider* const provider = [] {
        auto* made = gtk_css_provider_new();
        gtk_style_context_add_provider_for_screen(gdk_screen_get_default(), GTK_STYLE_PROVIDER(made),
                                                  GTK_STYLE_PROVIDER_PRIORITY_APPLICATION);
        return made;
    }();
    gtk_css_provider_load_from_data(provider, css.data(), static_cast<gssize>(css.size()), nullptr);
}

void setStyleSheet(wxWindow& control, const std::string& css) {
    constexpr char key[] = "style-sheet";
    auto* widget = control.GetHandle();
    auto* provider = static_cast<GtkCssProvider*>(g_object_get_data(G_OBJECT(widget), key));
    if (!provider) {
        provider = gtk_css_provider_new();
        g_object_set_data_full(G_OBJECT(widget), key, provider, g_object_unref);
        // The priority is one above that of the program-wide sheet, so the control's own rules
        // win.
        gtk_style_context_add_provider(gtk_widget_get_style_context(widget), GTK_STYLE_PROVIDER(provider),
                                       GTK_STYLE_PROVIDER_PRIORITY_APPLICATION + 1);
    }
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

void showNativeToolTips(bool shown) {
    static bool isOverridden = false;
    nativeToolTips = shown;
    // The handler is replaced on the first call only; later calls just change the flag.
    if (std::exchange(isOverridden, true)) return;
    g_signal_override_class_handler("query-tooltip", GTK_TYPE_WIDGET, G_CALLBACK(answerToolTip));
}

bool isPointerIn(const wxWindow& topWindow) {
    auto* pointer = gdk_seat_get_pointer(gdk_display_get_default_seat(gdk_display_get_default()));
    auto* below = gdk_device_get_window_at_position(pointer, nullptr, nullptr);
    return below && gdk_window_get_toplevel(below) == gtk_widget_get_window(topWindow.GetHandle());
}

void ignoreModalDialogs(wxWindow& window) {
    auto* group = gtk_window_group_new(); // a modal dialog takes the mouse from its own group only
    gtk_window_group_add_window(group, GTK_WINDOW(window.GetHandle()));
    g_object_unref(group);
}

void bypassWindowManager(wxWindow& topWindow) {
    // Realizing creates the GDK window that the next line needs.
    gtk_widget_realize(topWindow.GetHandle());
    gdk_window_set_override_redirect(gtk_widget_get_window(topWindow.GetHandle()), true);
}

void letClicksThrough(wxWindow& window) {
    // An empty region leaves no spot that takes the mouse. A null region would do the opposite and
    // restore the whole shape.
    auto* nothing = cairo_region_create();
    gtk_widget_input_shape_combine_region(window.GetHandle(), nothing);
    cairo_region_destroy(nothing);
}

} // namespace qwx::gtk
