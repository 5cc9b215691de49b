#include "widgets/windows/follow_text_size.h"

#include <cmath>
#include <utility>

#include <wx/app.h>
#include <wx/aui/auibar.h>
#include <wx/frame.h>
#include <wx/settings.h>
#include <wx/slider.h>
#include <wx/statusbr.h>

#include "widgets/desktop/text_size.h"
#include "widgets/graphics/text_metrics.h"
#include "widgets/graphics/text_scale.h"

namespace qwx {

namespace {

struct TextSize {
    double points;
    int percent;     // by which the desktop enlarges them
    int line, width; // of a line, and of some text
};

TextSize lastTextSize;

TextSize currentTextSize() {
    forgetGuiFont();
    return {wxSystemSettings::GetFont(wxSYS_DEFAULT_GUI_FONT).GetFractionalPointSize(),
            gtk::textScalePercent(), guiFontLineHeight(),
            MeasureDc().GetTextExtent(L"The quick brown fox jumps over 1234567890 lazy dogs").x};
}

/// The toolkit sees to windows that have the desktop's font, but not to those with one made from it, such as
/// a bold one. A window may give its children their fonts, so it comes after them.
void scaleFonts(wxWindow& window, double before, double now) {
    for (wxWindow* const child : window.GetChildren())
        if (!child->IsTopLevel()) scaleFonts(*child, before, now);
    const wxFont font = window.GetFont();
    if (font.GetFractionalPointSize() != now) window.SetFont(font.Scaled(float(now / before)));
}

/// Least sizes are set once.
void resizeLimits(wxWindow& window, const TextGrowth& growth) {
    for (wxWindow* const child : window.GetChildren())
        if (!child->IsTopLevel()) resizeLimits(*child, growth);
    if (window.IsTopLevel() || dynamic_cast<const wxSlider*>(&window)) return; // which holds no text
    const auto resized = [&](wxSize size) { return wxSize(growth.width(size.x), growth.height(size.y)); };
    window.SetMinSize(resized(window.GetMinSize()));
    window.SetMaxSize(resized(window.GetMaxSize()));
}

void forgetSizes(wxWindow& window) {
    for (wxWindow* const child : window.GetChildren()) forgetSizes(*child);
    window.InvalidateBestSize();
    if (auto* const tools = dynamic_cast<wxAuiToolBar*>(&window)) tools->Realize();
}

void layOutAll(wxWindow& window) {
    window.Layout();
    for (wxWindow* const child : window.GetChildren())
        if (!child->IsTopLevel()) layOutAll(*child);
}

/// The toolkit does it only once.
void fitStatusBar(const wxFrame& frame) {
    wxStatusBar* const bar = frame.GetStatusBar();
    if (!bar) return;
    constexpr double lineHeight = 1.1;
    const int height = int(lineHeight * bar->GetCharHeight()) + 2 * bar->GetBorderY();
    bar->SetSize(wxDefaultCoord, wxDefaultCoord, wxDefaultCoord, height);
    bar->GetParent()->SendSizeEvent(); // moves it
}

void fitWindows() {
    const TextSize before = lastTextSize, now = lastTextSize = currentTextSize();
    const TextGrowth growth{double(now.width) / before.width, before.line, now.line};
    const bool isNew = growth.factor != 1; // each window tells of the same change
    setTextScale(now.percent);
    for (wxWindow* const window : wxTopLevelWindows) {
        gtk::updateTextScale(*window);
        if (isNew) resizeLimits(*window, growth);
        if (now.points != before.points) scaleFonts(*window, before.points, now.points);
        forgetSizes(*window);
    }
    if (isNew) textsResized().emit(growth);
    for (wxWindow* const window : wxTopLevelWindows) {
        if (const auto* const frame = dynamic_cast<wxFrame*>(window)) fitStatusBar(*frame);
        layOutAll(*window);
    }
}

} // namespace

void followTextSize() {
    lastTextSize = currentTextSize();
    setTextScale(lastTextSize.percent);
    gtk::whenTextSizeChanges([] { wxTheApp->CallAfter(&fitWindows); });
}

} // namespace qwx
