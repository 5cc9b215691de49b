/*
 * Checks which folders of a path fit into the address bar, and which part of it lies at a point,
 * without any window.
 */
#include "widgets/files/address_bar_layout.h"

#include <utility>

#include <gtest/gtest.h>

#include "widgets/files/documents_folder.h"

TEST(FileAddressBarLayouts, KeepTheDeepestFoldersInSight) {
    using Part = qwx::FileAddressBarPart;
    const DocumentsFolder documents{"aa/bb"};
    qwx::FileAddressBarLayout layout;
    layout.setPath(documents.at("aa/bb"));
    const struct {
        int width;
        int shown;
    } cases[] = {{0, 1}, {31 + 15 + 31 + 80, 2}, {31 + 15 + 31 + 79, 1}, {500, 3}};
    for (const auto& each : cases) {
        // Each text measures 20 pixels, which makes a segment 40 wide with its arrow. Two segments
        // need 80, so one pixel less hides one of them, but the deepest folder is shown even at
        // width 0.
        layout.arrange({each.width, 20}, [](const quor::String&) { return 20; });
        int x = 31;
        for (int segment = 0; segment < 3; ++segment) {
            const bool isShown = segment >= 3 - each.shown;
            // Visible segments follow each other from x = 31, and hidden ones have -1.
            EXPECT_EQ(layout.segments()[segment].x, isShown ? std::exchange(x, x + 40) : -1) << each.width;
        }
    }
    const Part at[] = {{Part::Icon}, {Part::RootArrow}, {Part::Label, 0}, {Part::Arrow, 0}, {Part::Label, 1}};
    const int first[] = {0, 19, 31, 59, 71};
    // These points rely on the last case above, with a width of 500 and all segments visible.
    for (int part = 0; part < 5; ++part) EXPECT_EQ(layout.hitTest({first[part], 0}), at[part]) << part;
    EXPECT_EQ(layout.hitTest({18, 0}), Part());
    // The segments end at 31 + 3 * 40 = 151, so this is the empty space before the drop button.
    EXPECT_EQ(layout.hitTest({300, 0}), Part());
    EXPECT_EQ(layout.hitTest({485, 0}), Part{Part::DropButton});
}
