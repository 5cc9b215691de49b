/*
 * Draws the start-up picture with logo, name and version, and shows it on the stored monitor. The
 * layout is computed in units independent of the scale, which only sets the number of pixels.
 */
#include "app/shell/splash.h"

#include <algorithm>

#include <wx/dcmemory.h>
#include <wx/display.h>

#include "framework/base/product.h"
#include "framework/models/settings.h"
#include "widgets/frames/splash_frame.h"
#include "widgets/graphics/find_icon.h"
#include "widgets/graphics/text_metrics.h"

namespace {

/// The monitor that shows the splash picture.
unsigned displayIndex() {
    const int stored = quor::appSettings().getValue("display_index", 0).toInt();
    // The stored number may come from a time with more monitors. With two connected, 1 is
    // accepted, while 2 or a negative number falls back to 0.
    return stored > 0 && stored < int(wxDisplay::GetCount()) ? unsigned(stored) : 0;
}

void drawCentred(wxDC& dc, const quor::String& text, const wxRect& area) {
    dc.DrawLabel(text, area, wxALIGN_CENTER);
}

wxBitmap drawSplash(double scale) {
    constexpr double heightToWidth = 1.414;
    constexpr int leastWidth = 320;
    const quor::String name = quor::product::name;
    const wxFont titleFont(wxFontInfo(20).Family(wxFONTFAMILY_SWISS).Weight(wxFONTWEIGHT_LIGHT));
    const wxFont versionFont(wxFontInfo(9).Family(wxFONTFAMILY_SWISS));
    const wxBitmap logo = FindPngNamed("quor_logo_150").bitmapAtPercent(int(scale * 100));
    // Without a logo the size is zero, and the layout below still works.
    const wxSize logoSize = logo.IsOk() ? logo.GetDIPSize() : wxSize();

    // The six digits only add room beside the name.
    const int titleWidth = qwx::MeasureDc(titleFont).GetTextExtent(name + "888888").x;
    const int width = std::max({leastWidth, titleWidth, int(logoSize.x * 1.1)});
    // At the least width of 320, this gives 452.
    const int height = int(width * heightToWidth);
    // The band is at least a quarter of the height, so the name keeps its distance from the top
    // even without a logo.
    const int logoBand = std::max(int(logoSize.y * 1.1), height / 4);
    const int versionHeight = qwx::MeasureDc(versionFont).GetTextExtent(wxS("8")).y;
    // Two line heights from the bottom leave one empty line below the version.
    const int versionTop = height - 2 * versionHeight;
    const int logoTop = (logoBand - logoSize.y) / 2;

    wxBitmap picture;
    picture.CreateWithDIPSize(wxSize(width, height), scale, 24);
    wxMemoryDC dc(picture);
    dc.SetBackground(wxColour(22, 29, 31));
    dc.Clear();
    if (logo.IsOk()) dc.DrawBitmap(logo, (width - logoSize.x) / 2, logoTop);
    dc.SetTextForeground(*wxWHITE);
    dc.SetFont(titleFont);
    // The name is centred in the space between the logo's lower edge and the version.
    drawCentred(dc, name, wxRect(0, logoTop + logoSize.y, width, versionTop - logoTop - logoSize.y));
    dc.SetFont(versionFont);
    drawCentred(dc, quor::product::version, wxRect(0, versionTop, width, versionHeight));
    return picture;
}

} // namespace

qwx::SplashFrame* showSplash() {
    const wxDisplay display(displayIndex());
    auto* const splash = new qwx::SplashFrame(drawSplash(display.GetScaleFactor()), display.GetClientArea());
    splash->Show();
    return splash;
}
