/*
 * Compares text sizes measured without a window with those of a real window, for the default GUI
 * font and a large bold one.
 */
#include "widgets/graphics/text_metrics.h"

#include <wx/dcclient.h>

#include "support/window_test.h"

class TextMetricsTest : public WindowTest {};

TEST_F(TextMetricsTest, MeasureAsWindowsDraw) {
    const wxFont large(wxFontInfo(24).Bold());
    for (const wxFont& font : {wxSystemSettings::GetFont(wxSYS_DEFAULT_GUI_FONT), large}) {
        wxClientDC window(frame);
        window.SetFont(font);
        const qwx::MeasureDc dc(font);
        EXPECT_EQ(dc.GetTextExtent(L"Öldruck 12,5 bar"), window.GetTextExtent(L"Öldruck 12,5 bar"));
        EXPECT_EQ(qwx::textLineHeight(dc), window.GetCharHeight());
    }
    EXPECT_EQ(qwx::guiFontLineHeight(), qwx::textLineHeight(qwx::MeasureDc()));
    // A bar must have room for a line of text and at least 8 pixels more.
    EXPECT_GE(qwx::barHeight(), qwx::guiFontLineHeight() + 8);
}
