/*
 * Supplies what wxWidgets doesn't offer on GTK 3: theme control, style sheets, clipboard requests,
 * drag filters, input handling and window-manager hints. Changes to settings, widget classes and
 * emission hooks work on the whole process, and some must be made before GTK starts or only once.
 * State for a single control hangs on its GObject, as data or as the closure of a signal, and is
 * freed with it. GTK calls back plain functions, so their state travels through the data pointer.
 * watchInput notes the turn of the last input, by which UnaskedMessage decides whether to drop
 * keys.
 */
#include "widgets/desktop/gtk_calls.h"

#include <algorithm>
#include <memory>
#include <utility>

#include <gtk/gtk.h>
#include <wx/accel.h>
#include <wx/bitmap.h>
#include <wx/cursor.h>
#include <wx/dcmemory.h>
#include <wx/dnd.h>
#include <wx/graphics.h>
#include <wx/menuitem.h>
#include <wx/textctrl.h>
#include <wx/window.h>

#include "framework/services/wildcards.h"
#include "platform/loop_watch.h"

namespace qwx::gtk {

namespace {

bool nativeToolTips = true;

// Replaces GtkWidget's own handler for tooltip queries. While the flag is off it answers false
// without chaining, so no tooltip appears, whatever the widget has set.
gboolean answerToolTip(GtkWidget* widget, int x, int y, gboolean byKeyboard, GtkTooltip* toolTip) {
    gboolean isShown = false;
    if (nativeToolTips) g_signal_chain_from_overridden_handler(widget, x, y, byKeyboard, toolTip, &isShown);
    return isShown;
}

/// Draws a widget by way of a surface like the display's, so that texts are smoothed as on the screen.
void drawLikeOnScreen(GtkWidget& widget, wxSize size, const wxColour& background, cairo_t* target) {
    auto* window = gtk_widget_get_window(&widget);
    if (!window) return; // never shown
    // The surface has no alpha channel, as smoothing by subpixels needs an opaque ground. The
    // background is therefore painted before the widget.
    auto* surface = gdk_window_create_similar_surface(window, CAIRO_CONTENT_COLOR, size.x, size.y);
    auto* context = cairo_create(surface);
    cairo_set_source_rgb(context, background.Red() / 255.0, background.Green() / 255.0,
                         background.Blue() / 255.0);
    cairo_paint(context);
    gtk_widget_draw(&widget, context);
    cairo_destroy(context);
    cairo_set_source_surface(target, surface, 0, 0);
    cairo_paint(target);
    // Drops this function's reference only; the target keeps its own while the surface is its
    // source.
    cairo_surface_destroy(surface);
}

// Belongs to the signal connection, which frees it through deleteBorder. The colour is a function,
// so each drawing asks for it anew and follows a change of theme.
struct Border {
    const wxWindow& window;
    std::function<wxColour()> colour;
};

/// Draws a frame around the window, and one around its content where there are scroll bars.
gboolean drawBorder(GtkWidget* widget, cairo_t* context, const Border* border) {
    const wxColour line = border->colour();
    cairo_set_source_rgb(context, line.Red() / 255.0, line.Green() / 255.0, line.Blue() / 255.0);
    cairo_set_line_width(context, 1);
    GtkAllocation area;
    gtk_widget_get_allocation(widget, &area);
    // The half pixels put a line of width 1 onto whole pixels: at a width of 100 the edges lie at
    // 0.5 and 99.5, which fills the columns 0 and 99.
    cairo_rectangle(context, 0.5, 0.5, area.width - 1, area.height - 1);
    gtk_widget_get_allocation(border->window.m_wxwindow, &area);
    cairo_rectangle(context, area.x + 0.5, area.y + 0.5, area.width - 1, area.height - 1);
    cairo_stroke(context);
    return false;
}

void deleteBorder(Border* border, GClosure*) {
    delete border;
}

constexpr char endTextKey[] = "end-text";

// Draws the stored text, paler than the field's own, at the right end of an entry. It runs after
// the entry has drawn itself, and leaves the text out where it would come too close to what is
// typed.
gboolean drawEndText(GtkWidget* field, cairo_t* context, gpointer) {
    const auto* const text = static_cast<const char*>(g_object_get_data(G_OBJECT(field), endTextKey));
    if (!text || !*text) return false;
    constexpr int gap = 6;
    constexpr double strength = 0.6;
    GtkEntry* const entry = GTK_ENTRY(field);
    GdkRectangle area;
    gtk_entry_get_text_area(entry, &area);
    int ownBegin = 0, top = 0, ownWidth = 0, width = 0;
    // These offsets include the scrolling of the entry, so ownBegin can be negative when a long
    // text is scrolled.
    gtk_entry_get_layout_offsets(entry, &ownBegin, &top);
    pango_layout_get_pixel_size(gtk_entry_get_layout(entry), &ownWidth, nullptr);
    PangoLayout* const layout = gtk_widget_create_pango_layout(field, text);
    pango_layout_get_pixel_size(layout, &width, nullptr);
    const int begin = area.x + area.width - width;
    // With an area that starts at 4 and is 200 wide, an end text of 50 begins at 154. Own text
    // from 4 with a width of 140 needs 150, so the end text is drawn; with a width of 145 it needs
    // 155, and the end text is left out.
    if (begin >= ownBegin + ownWidth + gap) {
        GdkRGBA colour;
        GtkStyleContext* const style = gtk_widget_get_style_context(field);
        // The colour is that of the field's present state, so it follows the theme and a disabled
        // field.
        gtk_style_context_get_color(style, gtk_style_context_get_state(style), &colour);
        cairo_set_source_rgba(context, colour.red, colour.green, colour.blue, colour.alpha * strength);
        cairo_move_to(context, begin, top);
        pango_cairo_show_layout(context, layout);
    }
    g_object_unref(layout);
    return false;
}

} // namespace

void useX11() {
    gdk_set_allowed_backends("x11");
}

constexpr char darkSetting[] = "gtk-application-prefer-dark-theme";

// Changes the default in the class, which can be done before a settings object exists. One that is
// created later starts dark, so the light theme isn't loaded first; one that exists already keeps
// its value.
void startDark() {
    auto* const settings = static_cast<GObjectClass*>(g_type_class_ref(GTK_TYPE_SETTINGS));
    G_PARAM_SPEC_BOOLEAN(g_object_class_find_property(settings, darkSetting))->default_value = TRUE;
}

constexpr char openGlSetting[] = "GDK_GL";

// GDK reads the variable while it starts, so the object must live across the start of GTK.
WithoutOpenGl::WithoutOpenGl() {
    g_setenv(openGlSetting, "disable", TRUE);
}

/// Removes the setting, as programs that are started from this one may need OpenGL.
WithoutOpenGl::~WithoutOpenGl() {
    g_unsetenv(openGlSetting);
}

void showMenuIcons() {
    g_object_set(gtk_settings_get_default(), "gtk-menu-images", TRUE, nullptr);
}

namespace {

/// Draws a scroll bar once more after its value has changed. GTK moves the thumb only with the next layout,
/// and may draw the bar before that layout.
gboolean drawAgain(GSignalInvocationHint*, guint, const GValue* values, gpointer) {
    const auto draw = [](gpointer bar) -> gboolean {
        gtk_widget_queue_draw(GTK_WIDGET(bar));
        return G_SOURCE_REMOVE;
    };
    // Idle priority comes after that of layout, so the thumb has its new place by then. The
    // reference taken here keeps the bar alive until the call and is released after it.
    g_idle_add_full(G_PRIORITY_DEFAULT_IDLE, draw, g_value_dup_object(values), g_object_unref);
    // TRUE keeps the hook installed for the next change.
    return TRUE;
}

} // namespace

void showScrollBars() {
    g_object_set(gtk_settings_get_default(), "gtk-overlay-scrolling", FALSE, nullptr);
    g_type_class_unref(g_type_class_ref(GTK_TYPE_RANGE)); // creates the class, and so its signals
    const guint valueChanged = g_signal_lookup("value-changed", GTK_TYPE_RANGE);
    // A hook on the signal reaches ranges that are created later, too, sliders included, without a
    // connection for each.
    g_signal_add_emission_hook(valueChanged, 0, drawAgain, nullptr, nullptr);
}

namespace {

using Allocate = void (*)(GtkWidget*, GtkAllocation*);

/// The original `size_allocate` of each changed class.
template <GType (*type)()>
Allocate allocateWhole = nullptr;

// Lays the widget out at its minimum size or more, then clips it to the area it was really given.
// With 40 offered and 60 needed, the original handler gets 60, and drawing is limited to 40.
template <GType (*type)()>
void allocateAtLeast(GtkWidget* widget, GtkAllocation* area) {
    GtkRequisition least;
    gtk_widget_get_preferred_size(widget, &least, nullptr);
    GtkAllocation whole = *area;
    whole.width = std::max(area->width, least.width);
    whole.height = std::max(area->height, least.height);
    allocateWhole<type>(widget, &whole);
    // Comes after the original handler, as GTK expects the clip to be set once the allocation is
    // done.
    if (whole.width > area->width || whole.height > area->height) gtk_widget_set_clip(widget, area);
}

template <GType (*type)()>
void allowNarrow() {
    auto* const control = static_cast<GtkWidgetClass*>(g_type_class_ref(type()));
    // A derived class copies this table when it is created, so the change reaches only those
    // created afterwards.
    allocateWhole<type> = std::exchange(control->size_allocate, allocateAtLeast<type>);
}

} // namespace

// Call it once. A second call would store the replacement as the original, and it would then call
// itself without end.
void allowNarrowControls() {
    allowNarrow<gtk_check_button_get_type>();
    allowNarrow<gtk_scrollbar_get_type>();
}

namespace {

using DragHandler = gboolean (*GtkWidgetClass::*)(GtkWidget*, GdkDragContext*, int, int, unsigned);

// The original handler, one for each pair of class and slot. The slot is part of the template, so
// that motion and drop don't share a variable.
template <GType (*type)(), DragHandler handler>
gboolean (*takeDrag)(GtkWidget*, GdkDragContext*, int, int, unsigned) = nullptr;

bool offersFiles(GdkDragContext* drag) {
    const GdkAtom files = gdk_atom_intern_static_string("text/uri-list");
    // Atoms are interned, so equal names have equal pointers and the plain search finds them.
    return g_list_find(gdk_drag_context_list_targets(drag), files) != nullptr;
}

template <GType (*type)(), DragHandler handler>
gboolean takeAllButFiles(GtkWidget* widget, GdkDragContext* drag, int x, int y, unsigned time) {
    // False tells GTK that this widget is no place to drop, and GTK then tries its parent. Texts
    // and other data still reach the original handler.
    return !offersFiles(drag) && takeDrag<type, handler>(widget, drag, x, y, time);
}

template <GType (*type)()>
void letFilesThrough() {
    auto* const text = static_cast<GtkWidgetClass*>(g_type_class_ref(type()));
    takeDrag<type, &GtkWidgetClass::drag_motion> =
        std::exchange(text->drag_motion, takeAllButFiles<type, &GtkWidgetClass::drag_motion>);
    takeDrag<type, &GtkWidgetClass::drag_drop> =
        std::exchange(text->drag_drop, takeAllButFiles<type, &GtkWidgetClass::drag_drop>);
}

} // namespace

// Changes the classes, and so the handling built into the controls. A control with a drop target
// of its own needs the overload below as well, as its handlers are connected to the widget.
void letFilesThroughTexts() {
    letFilesThrough<gtk_entry_get_type>();
    letFilesThrough<gtk_text_view_get_type>();
}

// Connects `refuseFiles` before the drop target's handler, as the first handler decides.
void letFilesThrough(wxWindow& text) {
    // The window must have a drop target already, since its handlers are taken off and connected
    // again here.
    wxDropTarget& target = *text.GetDropTarget();
    GtkWidget* const widget = text.GetConnectWidget();
    target.GtkUnregisterWidget(widget);
    const auto refuseFiles = [](GtkWidget* widget, GdkDragContext* drag, int, int, unsigned,
                                const char* signal) -> gboolean {
        // Stopping the signal keeps the drop target from seeing the files, and the false below
        // leaves them to the parent.
        if (offersFiles(drag)) g_signal_stop_emission_by_name(widget, signal);
        return false;
    };
    // The name of the signal travels as the handler's data, so one function serves both. The names
    // are literals and stay valid.
    for (const char* const signal : {"drag-motion", "drag-drop"})
        g_signal_connect(widget, signal, G_CALLBACK(+refuseFiles), const_cast<char*>(signal));
    target.GtkRegisterWidget(widget);
}

// Changes the setting only if need be: whenever it is set, GTK reads its whole theme again, which takes long.
void useThemeVariant(ThemeMode mode) {
    auto* settings = gtk_settings_get_default();
    gboolean isDark = false;
    g_object_get(settings, darkSetting, &isDark, nullptr);
    if (mode == ThemeMode::Native) {
        gtk_settings_reset_property(settings, darkSetting);
    } else if (isDark != (mode == ThemeMode::Dark)) {
        // The two values differ in this branch, so the opposite of the present one is the wanted
        // one.
        g_object_set(settings, darkSetting, !isDark, nullptr);
    }
    // Announces a change of the theme's name, as the toolkit forgets the old colours only then. GTK itself
    // must not get the announcement: it would read the theme again.
    GObjectClass* const type = G_OBJECT_GET_CLASS(settings);
    // Only the handler of the class is gone during the announcement; handlers that are connected
    // to the signal, such as the toolkit's, still run.
    const auto readTheme = std::exchange(type->notify, nullptr);
    g_object_notify(G_OBJECT(settings), "gtk-theme-name");
    // Without this, GTK would miss every later change of its settings.
    type->notify = readTheme;
}

int textScalePercent() {
    constexpr double usualResolution = 96;
    gtk_settings_get_default(); // makes GTK read the desktop's settings
    // A resolution of 96 gives 100, and 120 gives 125.
    return int(std::lround(100 * gdk_screen_get_resolution(gdk_screen_get_default()) / usualResolution));
}

void setStyleSheet(const std::string& css) {
    // Created on the first call, when the default screen must exist. Loading again replaces all
    // earlier rules, so the caller passes the whole sheet each time.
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
        // The widget takes over the reference. Later calls find the provider under the key and
        // reload it, so providers don't pile up.
        g_object_set_data_full(G_OBJECT(widget), key, provider, g_object_unref);
        // The higher priority lets these rules win over the program-wide sheet. They hold for the
        // control's own style context, not for its children.
        gtk_style_context_add_provider(gtk_widget_get_style_context(widget), GTK_STYLE_PROVIDER(provider),
                                       GTK_STYLE_PROVIDER_PRIORITY_APPLICATION + 1);
    }
    gtk_css_provider_load_from_data(provider, css.data(), static_cast<gssize>(css.size()), nullptr);
}

// Each call connects another handler, so one call per window is enough: a new colour comes through
// the function.
void setBorderColour(wxWindow& window, std::function<wxColour()> colour) {
    // Draws over the toolkit's own border, which has the colour of texts.
    g_signal_connect_data(window.GetHandle(), "draw", G_CALLBACK(drawBorder),
                          new Border{window, std::move(colour)}, GClosureNotify(deleteBorder),
                          G_CONNECT_AFTER);
}

void setEndText(wxWindow& field, const std::string& utf8) {
    GtkWidget* const widget = field.GetHandle();
    if (!GTK_IS_ENTRY(widget)) return;
    const auto* const shown = static_cast<const char*>(g_object_get_data(G_OBJECT(widget), endTextKey));
    // No text and an empty one count as equal, so clearing a field that never had a text does
    // nothing.
    if (utf8 == (shown ? shown : "")) return;
    // Connected with the first text only. An empty text stays stored later on, so the handler
    // isn't connected twice.
    if (!shown) g_signal_connect_after(widget, "draw", G_CALLBACK(drawEndText), nullptr);
    // Frees the previous text, so `shown` must not be used from here on.
    g_object_set_data_full(G_OBJECT(widget), endTextKey, g_strdup(utf8.c_str()), g_free);
    gtk_widget_queue_draw(widget);
}

wxBitmap paintWindow(wxWindow& window, const wxColour& background) {
    wxBitmap bitmap;
    const bool isTop = window.IsTopLevel(); // its frame belongs to the window manager
    const wxSize size = isTop ? window.GetClientSize() : window.GetSize();
    // The size is in units independent of the scale: at a scale of 2, a window of 100 by 50 gets a
    // bitmap of 200 by 100 pixels.
    if (!bitmap.CreateWithDIPSize(size, window.GetContentScaleFactor(), 24)) return {};
    wxMemoryDC dc(bitmap);
    dc.SetBackground(background);
    dc.Clear();
    auto* context = static_cast<cairo_t*>(dc.GetImpl()->GetCairoContext());
    // For a top window this is the inner widget, which matches the client size used above. A
    // widget without a GDK window draws nothing, and the bitmap then shows the background only.
    drawLikeOnScreen(isTop ? *window.m_wxwindow : *window.GetHandle(), size, background, context);
    // The bitmap has to leave the DC before others may use it.
    dc.SelectObject(wxNullBitmap);
    return bitmap;
}

wxBitmap copyScreen(const wxRect& area) {
    // On a Wayland desktop the X11 root window holds no picture of the screen, so the caller gets
    // an empty bitmap.
    if (g_getenv("WAYLAND_DISPLAY")) return {};
    auto* const pixels =
        gdk_pixbuf_get_from_window(gdk_get_default_root_window(), area.x, area.y, area.width, area.height);
    return pixels ? wxBitmap(pixels) : wxBitmap();
}

wxRect screenArea(const wxWindow& window) {
    // A top window that isn't realized has no GDK window yet; the toolkit's own answer serves
    // then.
    auto* const frame = window.IsTopLevel() ? gtk_widget_get_window(window.GetHandle()) : nullptr;
    if (!frame) return window.GetScreenRect();
    GdkRectangle area;
    // Includes the title bar and borders that the window manager adds.
    gdk_window_get_frame_extents(frame, &area);
    return {area.x, area.y, area.width, area.height};
}

void syncDisplay() {
    // Returns only when the display server has handled the requests sent so far.
    gdk_display_sync(gdk_display_get_default());
}

PointerPicture pointerPicture(const wxCursor& cursor) {
    double x = 0, y = 0;
    // Fills x and y with the hot spot. The surface may be null, as not every cursor has a picture
    // to give.
    auto* const surface = gdk_cursor_get_surface(cursor.GetCursor(), &x, &y);
    if (!surface) return {};
    auto* const pixels = gdk_pixbuf_get_from_surface(surface, 0, 0, cairo_image_surface_get_width(surface),
                                                     cairo_image_surface_get_height(surface));
    // The pixels have been copied, so the surface can go.
    cairo_surface_destroy(surface);
    return {pixels ? wxBitmap(pixels) : wxBitmap(), {int(x), int(y)}};
}

void showNativeToolTips(bool shown) {
    static bool isOverridden = false;
    nativeToolTips = shown;
    // The handler of a class can be overridden only once per type, so later calls stop after
    // setting the flag.
    if (std::exchange(isOverridden, true)) return;
    g_signal_override_class_handler("query-tooltip", GTK_TYPE_WIDGET, G_CALLBACK(answerToolTip));
}

bool isPointerIn(const wxWindow& topWindow) {
    auto* pointer = gdk_seat_get_pointer(gdk_display_get_default_seat(gdk_display_get_default()));
    // GDK knows only the windows of this program; null means that the pointer is over another one
    // or over the desktop.
    auto* below = gdk_device_get_window_at_position(pointer, nullptr, nullptr);
    // The pointer is often over a child window, so the comparison takes the top window above it.
    return below && gdk_window_get_toplevel(below) == gtk_widget_get_window(topWindow.GetHandle());
}

namespace {

struct ClipboardWatch {
    std::function<void(std::vector<wxDataFormat>)> changed;
    // Also the number of the newest request, by which late answers are told apart.
    int requests = 0;
};

// Created for each request and freed by receiveFormats. If the owner changes while request 1 is
// open, request 2 follows; the answer to 1 then finds the count at 2 and is dropped.
struct FormatsRequest {
    ClipboardWatch& watch;
    const int number;
};

void receiveFormats(GtkClipboard*, GdkAtom* atoms, int count, void* data) {
    const std::unique_ptr<FormatsRequest> request(static_cast<FormatsRequest*>(data));
    // Ignores a late answer from a program that doesn't own the clipboard any more.
    if (request->number != request->watch.requests) return;
    // A failed request brings null, which gives an empty list.
    request->watch.changed(std::vector<wxDataFormat>(atoms, atoms ? atoms + count : atoms));
}

void requestFormats(GtkClipboard* clipboard, GdkEvent*, void* data) {
    auto& watch = *static_cast<ClipboardWatch*>(data);
    gtk_clipboard_request_targets(clipboard, receiveFormats, new FormatsRequest{watch, ++watch.requests});
}

} // namespace

void watchClipboard(std::function<void(std::vector<wxDataFormat>)> changed) {
    auto* watch = new ClipboardWatch{std::move(changed)}; // needed until the program ends
    auto* clipboard = gtk_clipboard_get(GDK_SELECTION_CLIPBOARD);
    g_signal_connect(clipboard, "owner-change", G_CALLBACK(requestFormats), watch);
    // The signal tells of later changes only, so the present contents are asked for here.
    requestFormats(clipboard, nullptr, watch);
}

void pingClipboard(std::function<void()> answered) {
    using Receiver = std::function<void()>;
    const auto pass = [](GtkClipboard*, GtkSelectionData*, void* data) {
        (*std::unique_ptr<Receiver>(static_cast<Receiver*>(data)))();
    };
    // The reply itself isn't looked at: a refusal shows as well that the owner is alive.
    gtk_clipboard_request_contents(gtk_clipboard_get(GDK_SELECTION_CLIPBOARD),
                                   gdk_atom_intern_static_string("TARGETS"), pass,
                                   new Receiver(std::move(answered)));
}

void requestClipboardText(std::function<void(const char*)> received) {
    using Receiver = std::function<void(const char*)>;
    const auto pass = [](GtkClipboard*, const char* text, void* data) {
        // Taken over before the test, so the receiver is freed even when there is no text and it
        // isn't called.
        const std::unique_ptr<Receiver> receiver(static_cast<Receiver*>(data));
        if (text) (*receiver)(text);
    };
    gtk_clipboard_request_text(gtk_clipboard_get(GDK_SELECTION_CLIPBOARD), pass,
                               new Receiver(std::move(received)));
}

namespace {

/// Tells the window manager, but not GTK, which window owns this one.
void setOwner(GtkWidget* window, GtkWidget* owner) {
    // Null if the owner isn't realized; the window then stays without an owner for the window
    // manager.
    auto* const below = gtk_widget_get_window(owner);
    if (below) gdk_window_set_transient_for(gtk_widget_get_window(window), below);
}

} // namespace

void ignoreModalDialogs(wxWindow& window) {
    auto* const top = GTK_WINDOW(window.GetHandle());
    // Hides the owner from GTK. Otherwise the toolkit could put the window into the owner's group, where it
    // would take the mouse and the keyboard from all windows.
    if (auto* const owner = gtk_window_get_transient_for(top)) {
        gtk_window_set_transient_for(top, nullptr);
        // A realized window won't send the signal below for its present GDK window, so its owner
        // is set at once.
        if (gtk_widget_get_realized(GTK_WIDGET(top))) setOwner(GTK_WIDGET(top), GTK_WIDGET(owner));
        // Realizing creates a new GDK window, which needs the owner again. The connection ends
        // with the owner, so the handler never gets a destroyed one.
        g_signal_connect_object(top, "realize", G_CALLBACK(setOwner), owner, G_CONNECT_AFTER);
    }
    auto* group = gtk_window_group_new(); // a modal dialog blocks the mouse only in its own group
    gtk_window_group_add_window(group, top);
    // The window holds a reference of its own, which keeps the group alive.
    g_object_unref(group);
}

// Adds one more rule to each filter of the dialog. A GTK filter accepts a file that meets any of
// its rules, so the existing ones stay in force.
void matchFiltersInAnyCase(wxWindow& fileDialog, const wxString& wildcard) {
    const auto matches = [](const GtkFileFilterInfo* file, gpointer patterns) -> gboolean {
        return quor::matchesAnyWildcard(*static_cast<quor::StringList*>(patterns), file->display_name);
    };
    const auto forget = [](gpointer patterns) { delete static_cast<quor::StringList*>(patterns); };
    // Filters and parsed types are paired by position, so the wildcard must be the one that the
    // dialog was created with. Only the list is freed here, not the filters.
    g_autoptr(GSList) filters = gtk_file_chooser_list_filters(GTK_FILE_CHOOSER(fileDialog.GetHandle()));
    const GSList* filter = filters;
    for (const quor::FileTypeFilter& type : quor::parseFileTypeFilter(wildcard)) {
        if (!filter) break;
        // Patterns such as "*.jpg;*.png" become a list of two. The filter owns that list and
        // deletes it through `forget`.
        gtk_file_filter_add_custom(GTK_FILE_FILTER(filter->data), GTK_FILE_FILTER_DISPLAY_NAME, matches,
                                   new quor::StringList(quor::split(type.patterns, ";")), forget);
        filter = filter->next;
    }
}

void showTabShortcut(const wxMenuItem& item, const wxAcceleratorEntry& shortcut) {
    auto* const label = gtk_bin_get_child(GTK_BIN(item.GetMenuItem()));
    if (!GTK_IS_ACCEL_LABEL(label)) return;
    guint modifiers = 0;
    if (shortcut.GetFlags() & wxACCEL_CTRL) modifiers |= GDK_CONTROL_MASK;
    if (shortcut.GetFlags() & wxACCEL_SHIFT) modifiers |= GDK_SHIFT_MASK;
    if (shortcut.GetFlags() & wxACCEL_ALT) modifiers |= GDK_MOD1_MASK;
    const bool isTab = shortcut.GetKeyCode() == WXK_TAB;
    // This changes what the label shows and binds no key. For a key other than Tab, the 0 removes
    // such a setting, and the label shows its usual accelerator again.
    gtk_accel_label_set_accel(GTK_ACCEL_LABEL(label), isTab ? GDK_KEY_Tab : 0,
                              GdkModifierType(isTab ? modifiers : 0));
}

namespace {

GtkWidget* openSubMenu(GtkWidget* menu) {
    auto* const item = gtk_menu_shell_get_selected_item(GTK_MENU_SHELL(menu));
    auto* const inner = item ? gtk_menu_item_get_submenu(GTK_MENU_ITEM(item)) : nullptr;
    // A selected item may have a submenu that hasn't opened yet; it counts only once it is mapped.
    return inner && gtk_widget_get_mapped(inner) ? inner : nullptr;
}

/// Returns the open menu. Each menu has a top window of its own.
GtkWidget* openMenu() {
    g_autoptr(GList) windows = gtk_window_list_toplevels();
    for (const GList* each = windows; each; each = each->next) {
        auto* menu = gtk_bin_get_child(GTK_BIN(each->data));
        // Skips ordinary windows, and menus that exist but are closed. The loop below then
        // descends to the innermost open submenu.
        if (!menu || !GTK_IS_MENU(menu) || !gtk_widget_get_mapped(menu)) continue;
        while (auto* const inner = openSubMenu(menu)) menu = inner;
        return menu;
    }
    return nullptr;
}

} // namespace

std::optional<wxRect> openMenuArea() {
    auto* const menu = openMenu();
    if (!menu) return std::nullopt;
    auto* const window = gtk_widget_get_window(gtk_widget_get_toplevel(menu));
    wxRect area(0, 0, gdk_window_get_width(window), gdk_window_get_height(window));
    // Fills in the position on the screen, which the rectangle above leaves at 0.
    gdk_window_get_origin(window, &area.x, &area.y);
    return area;
}

bool closeOpenMenu() {
    // This is the innermost menu. The loop below climbs to the outermost shell, a menu bar for
    // instance, so that the whole chain closes.
    auto* shell = openMenu();
    if (!shell) return false;
    while (auto* const outer = gtk_menu_shell_get_parent_shell(GTK_MENU_SHELL(shell))) shell = outer;
    gtk_menu_shell_cancel(GTK_MENU_SHELL(shell));
    return true;
}

bool isHandlingKey() {
    // GTK returns a copy that the caller has to free, or null when no event is being handled.
    const std::unique_ptr<GdkEvent, decltype(&gdk_event_free)> event(gtk_get_current_event(),
                                                                     &gdk_event_free);
    return event && (event->type == GDK_KEY_PRESS || event->type == GDK_KEY_RELEASE);
}

bool isNativeDialog(const wxWindow& window) {
    return GTK_IS_DIALOG(window.GetHandle());
}

bool cancelNativeDialog(wxWindow& dialog) {
    if (!isNativeDialog(dialog)) return false;
    // The dialog takes this like a press of its Cancel button, so its usual handlers run.
    gtk_dialog_response(GTK_DIALOG(dialog.GetHandle()), GTK_RESPONSE_CANCEL);
    return true;
}

void bypassWindowManager(wxWindow& topWindow) {
    // Only a realized window has the GDK window that carries the flag.
    gtk_widget_realize(topWindow.GetHandle());
    gdk_window_set_override_redirect(gtk_widget_get_window(topWindow.GetHandle()), true);
}

void keepPositionUntilShown(wxWindow& topWindow) {
    const wxPoint position = topWindow.GetPosition();
    if (gtk_widget_get_visible(topWindow.GetHandle()) || position == wxDefaultPosition) return;
    // GTK keeps this position for its next layout, even if the window isn't realized yet.
    gtk_window_move(GTK_WINDOW(topWindow.GetHandle()), position.x, position.y);
    // Moves the window at once, as GTK would apply the position only with the next layout.
    if (auto* const window = gtk_widget_get_window(topWindow.GetHandle()))
        gdk_window_move(window, position.x, position.y);
}

namespace {

gboolean endKeyBeforeShown(GtkWidget* widget, const GdkEvent* event) {
    if (event->type != GDK_KEY_PRESS && event->type != GDK_KEY_RELEASE) return false;
    auto* const focus = gtk_window_get_focus(GTK_WINDOW(widget));
    // True ends the key event. That happens only while the widget with the focus has no GDK window
    // yet; without such a widget the key goes on.
    return focus && !gtk_widget_get_realized(focus);
}

} // namespace

void ignoreKeysUntilShown(wxWindow& topWindow) {
    g_signal_connect(topWindow.GetHandle(), "event", G_CALLBACK(endKeyBeforeShown), nullptr);
}

// Uses deprecated functions, as GTK has no other way to see keys before the windows get them.
G_GNUC_BEGIN_IGNORE_DEPRECATIONS

struct UnaskedMessage::Typing {
    static constexpr unsigned quietMilliseconds = 500;
    // How many objects still drop keys. ignoresKeys asks this number, as messages can overlap.
    static inline int runningCount = 0;

    // Becomes 0 when the snooper is removed, by which end() knows that it has already run.
    unsigned snooper = 0;
    unsigned timer = 0;

    Typing() : snooper(gtk_key_snooper_install(&Typing::drop, this)) {
        ++runningCount;
        // The wait starts at once, so keys work again after half a second even if none comes.
        waitForQuiet();
    }
    ~Typing() { end(); }

    // Swallows every key, releases too, and starts the wait again. With keys 300 and 700
    // milliseconds after the start, the end moves from 500 to 800 and then to 1200.
    static int drop(GtkWidget*, GdkEventKey*, void* typing) {
        static_cast<Typing*>(typing)->waitForQuiet();
        return true;
    }
    /// Lets keys through again once none has come for half a second. Due to the timer's low priority, keys
    /// that are already waiting are ignored, too.
    void waitForQuiet() {
        if (timer) g_source_remove(timer);
        const auto onQuiet = [](void* typing) -> gboolean {
            // The return value removes the timer, so its number is cleared first; otherwise end()
            // would remove it a second time.
            static_cast<Typing*>(typing)->timer = 0;
            static_cast<Typing*>(typing)->end();
            return G_SOURCE_REMOVE;
        };
        timer = g_timeout_add_full(G_PRIORITY_DEFAULT_IDLE, quietMilliseconds, onQuiet, this, nullptr);
    }
    // Runs when the timer fires and again on destruction, so each step clears its number and the
    // count falls only once.
    void end() {
        if (timer) g_source_remove(std::exchange(timer, 0));
        if (!snooper) return;
        gtk_key_snooper_remove(std::exchange(snooper, 0));
        --runningCount;
    }
};

G_GNUC_END_IGNORE_DEPRECATIONS

namespace {

uint64_t turnOfLastInput = 0;

gboolean noteInput(GSignalInvocationHint*, unsigned, const GValue* values, void*) {
    constexpr GdkEventType input[] = {GDK_KEY_PRESS,     GDK_KEY_RELEASE,   GDK_BUTTON_PRESS,
                                      GDK_2BUTTON_PRESS, GDK_3BUTTON_PRESS, GDK_BUTTON_RELEASE,
                                      GDK_DELETE};
    const auto* const event = static_cast<const GdkEvent*>(g_value_get_boxed(&values[1]));
    // Movements of the pointer, drawing and the like don't count, as they also come when the user
    // does nothing. A request to close the window does.
    if (std::ranges::find(input, event->type) != std::end(input)) turnOfLastInput = platform::loopTurnCount();
    return true;
}

/// True if a key or a click has come in this turn of the event loop, or if the loop isn't handling anything.
bool isAnsweringUser() {
    // No source is current while the program starts, for example, before the loop has dispatched
    // anything.
    return !g_main_current_source() || turnOfLastInput == platform::loopTurnCount();
}

} // namespace

void watchInput() {
    // The signal can be looked up only once the class exists.
    g_type_class_ref(GTK_TYPE_WIDGET);
    g_signal_add_emission_hook(g_signal_lookup("event", GTK_TYPE_WIDGET), 0, noteInput, nullptr, nullptr);
}

void forgetInput() {
    turnOfLastInput = 0;
}

// A message that answers a key or click lets keys through from the start. Any other one drops
// them, so that typing meant for another window doesn't close it.
UnaskedMessage::UnaskedMessage() : typing(isAnsweringUser() ? nullptr : std::make_unique<Typing>()) {}

// Defined here because unique_ptr needs the complete Typing to delete it.
UnaskedMessage::~UnaskedMessage() = default;

bool UnaskedMessage::ignoresKeys() {
    return Typing::runningCount > 0;
}

bool isNative(const wxWindow& control) {
    // The toolkit creates this inner widget only for windows that it draws itself.
    return !control.m_wxwindow;
}

void whenKeyIsUnused(wxWindow& control, std::function<bool()> unused) {
    using Receiver = std::function<bool()>;
    constexpr char key[] = "unused-key-receiver";
    auto* const widget = G_OBJECT(control.m_focusWidget);
    // The first receiver of a control stays; a later call has no effect.
    if (g_object_get_data(widget, key)) return;
    auto* const receiver = new Receiver(std::move(unused));
    g_object_set_data_full(widget, key, receiver, [](void* data) { delete static_cast<Receiver*>(data); });
    const auto pass = [](GtkWidget*, GdkEventKey*, const Receiver* receiver) -> gboolean {
        const Receiver call = *receiver; // a copy, as the call may destroy the control
        return call();
    };
    // Runs after the control's own handler, and not at all if an earlier handler returned true, so
    // only unused keys arrive.
    g_signal_connect_after(widget, "key-press-event", G_CALLBACK(+pass), receiver);
}

bool hasKeyboard(const wxWindow* topWindow) {
    if (topWindow) return gtk_window_is_active(GTK_WINDOW(topWindow->GetHandle()));
    g_autoptr(GList) windows = gtk_window_list_toplevels();
    const auto isInactive = [](const void* window, const void*) {
        // The search takes 0 for a match, as a comparison would return it, so the active window
        // gives 0.
        return gtk_window_is_active(GTK_WINDOW(window)) ? 0 : 1;
    };
    return g_list_find_custom(windows, nullptr, isInactive) != nullptr;
}

bool holdsFocus(const wxWindow& control) {
    GtkWidget* const widget = control.GetHandle();
    GtkWidget* const top = widget ? gtk_widget_get_toplevel(widget) : nullptr;
    // Asks the top window for its focus widget, so the answer holds even while that window is
    // inactive.
    GtkWidget* const focus = GTK_IS_WINDOW(top) ? gtk_window_get_focus(GTK_WINDOW(top)) : nullptr;
    return focus && (focus == widget || gtk_widget_is_ancestor(focus, widget));
}

void holdFocus(wxWindow& control) {
    // Goes to the first child that takes the focus, as the Tab key would. If the focus is already
    // inside, it moves on to the next.
    gtk_widget_child_focus(control.GetHandle(), GTK_DIR_TAB_FORWARD);
}

void focusByClick(wxTextCtrl& text) {
    GtkWidget* const widget = text.m_focusWidget;
    // The usual call selects the whole text of an entry, which a click doesn't do.
    if (GTK_IS_ENTRY(widget))
        gtk_entry_grab_focus_without_selecting(GTK_ENTRY(widget));
    else
        gtk_widget_grab_focus(widget);
}

void raise(wxWindow& topWindow) {
    // Changes the stacking order without asking for the keyboard. The window must be realized.
    gdk_window_raise(gtk_widget_get_window(topWindow.GetHandle()));
}

namespace {

/// An invisible window over a control without a window of its own. It only changes how the pointer looks: its
/// mouse events go to the window below.
class CursorArea {
  public:
    explicit CursorArea(GtkWidget* widget) : widget(widget) {
        g_signal_connect_swapped(widget, "map", G_CALLBACK(open), this);
        g_signal_connect_swapped(widget, "unmap", G_CALLBACK(close), this);
        g_signal_connect_swapped(widget, "size-allocate", G_CALLBACK(place), this);
        // A control that is already shown sends no "map" signal now, so the window is opened here.
        if (gtk_widget_get_mapped(widget)) open(this);
    }

    void setCursor(const wxCursor& newCursor) {
        // Kept even while no window exists, as open() applies it later.
        cursor = newCursor;
        if (window) gdk_window_set_cursor(window, cursor.GetCursor());
    }

  private:
    static void open(CursorArea* area) {
        GdkWindowAttr attributes{};
        attributes.wclass = GDK_INPUT_ONLY;
        attributes.window_type = GDK_WINDOW_CHILD;
        // The parent is the window that the control draws in. The control's allocation is relative
        // to the same one, so place() can use it unchanged.
        area->window = gdk_window_new(gtk_widget_get_window(area->widget), &attributes, 0);
        gdk_window_set_cursor(area->window, area->cursor.GetCursor());
        // The attributes give no size, so the window gets its place before it is shown.
        place(area);
        gdk_window_show(area->window);
    }
    static void close(CursorArea* area) {
        // The pointer becomes null, by which place() and setCursor() know that there is nothing to
        // change.
        if (auto* const window = std::exchange(area->window, nullptr)) gdk_window_destroy(window);
    }
    static void place(CursorArea* area) {
        if (!area->window) return;
        GtkAllocation place;
        gtk_widget_get_allocation(area->widget, &place);
        gdk_window_move_resize(area->window, place.x, place.y, place.width, place.height);
    }

    GtkWidget* const widget;
    GdkWindow* window = nullptr; // null unless the control is shown
    wxCursor cursor;
};

} // namespace

void setCursor(wxWindow& control, const wxCursor& cursor) {
    // A window with an inner widget can carry the cursor itself; other controls get a CursorArea.
    if (control.m_wxwindow) {
        control.SetCursor(cursor);
        return;
    }
    constexpr char key[] = "cursor-area";
    auto* const widget = G_OBJECT(control.GetHandle());
    auto* area = static_cast<CursorArea*>(g_object_get_data(widget, key));
    if (!area) {
        area = new CursorArea(control.GetHandle());
        g_object_set_data_full(widget, key, area, [](void* data) { delete static_cast<CursorArea*>(data); });
    }
    area->setCursor(cursor);
}

void whenHidden(wxWindow& window, std::function<void()> hidden) {
    using Receiver = std::function<void()>;
    const auto pass = [](GtkWidget*, Receiver* receiver) { (*receiver)(); };
    const auto forget = [](void* receiver, GClosure*) { delete static_cast<Receiver*>(receiver); };
    // Each call adds a receiver, which is deleted with its connection. The signal comes whenever
    // the window is unmapped, so the receiver may run many times.
    g_signal_connect_data(window.GetHandle(), "unmap", G_CALLBACK(+pass), new Receiver(std::move(hidden)),
                          forget, {});
}

namespace {

gboolean leaveWheelToParent(GtkWidget* widget) {
    // Stopping the signal keeps the control's own handler from scrolling or changing its value.
    if (!gtk_widget_has_focus(widget)) g_signal_stop_emission_by_name(widget, "scroll-event");
    return false; // the parent gets the event, unless the control has used it
}

} // namespace

void useWheelOnlyWithFocus(wxWindow& control) {
    g_signal_connect(control.GetHandle(), "scroll-event", G_CALLBACK(leaveWheelToParent), nullptr);
}

namespace {

gboolean clearInputShape(GtkWidget* widget) {
    auto* nothing = cairo_region_create();
    // The empty region takes no input anywhere; null would give the window its whole shape back.
    gtk_widget_input_shape_combine_region(widget, nothing);
    cairo_region_destroy(nothing);
    return false; // other handlers get the event, too
}

} // namespace

void letClicksThrough(wxWindow& window) {
    auto* widget = window.GetHandle();
    // Works at once for a window that is already shown; the handler below repeats it each time the
    // window appears.
    clearInputShape(widget);
    // Window managers notice the shape only if it changes after they have shown the window.
    g_signal_connect(widget, "map-event", G_CALLBACK(clearInputShape), nullptr);
}

} // namespace qwx::gtk
