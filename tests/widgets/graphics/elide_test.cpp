/*
 * Checks how texts and paths are shortened to a width in pixels. The limits are measured with the
 * same MeasureDc that the functions receive, so the expected texts do not depend on the font.
 */
#include "widgets/graphics/elide.h"

#include "support/window_test.h"
#include "widgets/graphics/text_metrics.h"

using quor::String;

class ElideTest : public WindowTest {
  protected:
    const qwx::MeasureDc dc;

    int widthOf(const String& text) const { return dc.GetTextExtent(text).x; }
};

TEST_F(ElideTest, KeepsTheMostThatFits) {
    const String text("Öldruck vorn");
    EXPECT_EQ(qwx::ellipsizeEnd(text, widthOf(text), dc), text);
    EXPECT_EQ(qwx::ellipsizeEnd(text, widthOf("Öldruck…"), dc), "Öldruck…");
    // One pixel less than "Öldruck…" needs costs the next character, the k.
    EXPECT_EQ(qwx::ellipsizeEnd(text, widthOf("Öldruck…") - 1, dc), "Öldruc…");
    EXPECT_EQ(qwx::ellipsizeEnd(text, 5, dc), "Ö…") << "One character stays";
    EXPECT_EQ(qwx::ellipsizeEnd(text, 0, dc), "");
    EXPECT_EQ(qwx::ellipsizeEnd(text, -1, dc), "");
    EXPECT_EQ(qwx::ellipsizeMiddle(text, widthOf("Öldr…orn"), dc), "Öldr…orn");
}

TEST_F(ElideTest, ShortensPathsInTheMiddle) {
    // The width of the shortened text is itself the limit, which is why one path can appear twice
    // with different results. A name without separators loses its beginning and keeps its end.
    const struct {
        const char* path;
        const char* shortened;
    } cases[] = {
        {"C:\\cars\\2024\\spa\\setup.x", "C:\\…\\setup.x"},
        {"C:\\cars\\2024\\spa\\setup.x", "C:\\…\\spa\\setup.x"},
        {"/home/team/spa/setup.x", "/…/setup.x"},
        {"a very long name of a setup", "…a setup"},
    };
    for (const auto& entry : cases) {
        EXPECT_EQ(qwx::shortenPath(entry.path, widthOf(entry.shortened), dc), entry.shortened);
        EXPECT_EQ(qwx::shortenPath(entry.path, widthOf(entry.path), dc), entry.path);
    }
}
