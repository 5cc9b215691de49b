/*
 * Registers small one-coloured pictures as program resources and looks them up by name. The colour
 * of a pixel then tells which file or conversion produced a bitmap under the current theme.
 * Further tests cover scales without a file of their own, broken SVG data and the log lines of
 * failed lookups. The theme mode is shared state, so the fixture sets it back after each test.
 */
#include "widgets/graphics/find_icon.h"

#include <wx/mstream.h>

#include "framework/base/icon_resource_index.h"
#include "framework/log_lines.h"
#include "icon_pictures.h"
#include "support/window_test.h"
#include "widgets/graphics/icon_sources.h"
#include "widgets/graphics/theme.h"

using qwx::ThemeMode;

namespace {

// Encodes a square picture of one colour as PNG. The returned reference stays valid until the
// program ends: the static vector owns the strings, and unique_ptr keeps each one in place when
// the vector grows.
const std::string& png(const wxColour& colour, int size) {
    static std::vector<std::unique_ptr<std::string>> files;
    wxMemoryOutputStream stream;
    wxImage image = filled({size, size}, colour).ConvertToImage();
    wxPNGHandler().SaveFile(&image, stream);
    const auto* buffer = stream.GetOutputStreamBuffer();
    files.push_back(
        std::make_unique<std::string>(static_cast<char*>(buffer->GetBufferStart()), stream.GetSize()));
    return *files.back();
}

/// Pictures of the program: "both" has a dark variant, "light" has none, "fixed" never changes.
class FindIconTest : public WindowTest {
  protected:
    FindIconTest() {
        auto& resources = quor::appResources();
        // Two files share this name, one for 100 percent with 16 pixels and one for 300 percent
        // with 48, so both stand for the same length of 16.
        resources.add("png", "test-both.png", {100, png(*wxWHITE, 16)});
        resources.add("png", "test-both.png", {300, png(*wxWHITE, 48)});
        resources.add("png", "dark-test-both.png", {100, png(*wxBLUE, 16)});
        resources.add("png", "test-light.png", {100, png(*wxWHITE, 16)});
        resources.add("png", "__test-fixed.png", {100, png(*wxWHITE, 16)});
    }
    ~FindIconTest() override { qwx::setThemeMode(ThemeMode::Native); }
};

} // namespace

TEST_F(FindIconTest, FollowsTheThemeAlsoLater) {
    const struct {
        const char* name;
        const char* source;
        wxColour dark;
    } cases[] = {
        {"test-both", "test-both.png", *wxBLUE},
        {"test-both.png", "test-both.png", *wxBLUE},
        {"test-light", "test-light.png", *wxBLACK},
        {"test-fixed", "__test-fixed.png", *wxWHITE},
    };
    for (const auto& each : cases) {
        // The mode during the lookup and the mode during drawing are varied separately. An icon
        // found in dark mode must still turn light later, and the other way round.
        for (const auto mode : {ThemeMode::Light, ThemeMode::Dark}) {
            qwx::setThemeMode(mode);
            const qwx::Icon icon = FindThemedPng(each.name);
            ASSERT_FALSE(icon.isEmpty()) << each.name;
            EXPECT_EQ(icon.source()->name(), each.source);
            qwx::setThemeMode(ThemeMode::Light);
            EXPECT_EQ(pixelAt(icon.bitmapAtPercent(100), 8, 8), *wxWHITE) << each.name;
            qwx::setThemeMode(ThemeMode::Dark);
            EXPECT_EQ(pixelAt(icon.bitmapAtPercent(100), 8, 8), each.dark) << each.name;
        }
    }
    // The loops above end in dark mode, so the inverted lookup is checked in that mode.
    EXPECT_EQ(pixelAt(FindThemedPngInverted("test-light").bitmapAtPercent(100), 8, 8), *wxBLACK);
}

TEST_F(FindIconTest, DrawsFromTheNextLargerFile) {
    const auto source = FindPng("test-both.png").source();
    EXPECT_EQ(source->baseScale(), 300);
    // 200 and 400 percent have no file of their own and must still give 32 and 64 pixels, while
    // the logical size stays 16 x 16.
    for (const int percent : {100, 200, 300, 400}) {
        EXPECT_EQ(source->bitmap(percent).GetLogicalSize(), wxSize(16, 16)) << percent;
        EXPECT_EQ(source->bitmap(percent).GetWidth(), 16 * percent / 100);
    }
}

TEST_F(FindIconTest, SvgPicturesAreWholeOrEmpty) {
    quor::appResources().add("svg", "test-wrong.svg", {0, "<svg><path d='M 1 2 L nonsense'/></svg>"});
    const LogLines log;
    EXPECT_EQ(FindSvg("IDI_MAIN.svg").viewBox(), wxRect2DDouble(0, 0, 16, 16));
    EXPECT_TRUE(log.lines.empty());
    // A negative width of the view box marks an empty document, both for data that cannot be
    // parsed and for a missing resource.
    EXPECT_LT(FindSvg("test-wrong.svg").viewBox().m_width, 0);
    EXPECT_NE(log.lines.back().find("FindSvg(test-wrong.svg): "), std::string::npos);
    EXPECT_LT(FindSvg("nothing.svg").viewBox().m_width, 0);
    EXPECT_NE(log.lines.back().find("FindSvg: Resource not found: nothing.svg"), std::string::npos);
}

TEST_F(FindIconTest, MissesAreEmptyAndLoggedUpToALimit) {
    const LogLines log;
    EXPECT_TRUE(FindPngNamed("nothing").isEmpty());
    ASSERT_EQ(log.lines.size(), 1u);
    // The lookup adds the ending itself: "nothing" is reported as "nothing.png".
    EXPECT_NE(log.lines[0].find("FindPng: Resource not found: nothing.png"), std::string::npos);
    // Together with the first lookup this makes 2001 misses, far more than the 1024 lines that may
    // be logged.
    for (int count = 0; count < 2000; ++count) EXPECT_TRUE(FindThemedPng("nothing").isEmpty());
    EXPECT_LE(log.lines.size(), 1024u);
}
