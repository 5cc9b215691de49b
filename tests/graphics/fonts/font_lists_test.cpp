/*
 * Checks the lists from which fonts are chosen: the faces embedded in a setup, those known to the
 * PC and the fonts that a setup uses. The tests first change the setup and then hand the result to
 * a model by `setFaces`, `refresh` or `rebuild`; rows, lookups and menu items are read only after
 * that call.
 */
#include <future>

#include <gmock/gmock.h>

#include "framework/base/exception.h"
#include "graphics/fonts/embedded_font_faces_model.h"
#include "graphics/fonts/gauge_font_faces_model.h"
#include "graphics/fonts/gauge_font_model.h"
#include "graphics/fonts/renamed_font.h"
#include "support/temporary_folder.h"
#include "support/window_test.h"
#include "widgets/actions/menu_popup.h"
#include "widgets/grid/model_grid.h"
#include "widgets/grid/model_traits_renderer.h"

namespace {

class FontLists : public WindowTest, protected FontSetup {
  protected:
    const TemporaryFolder folder;
};

TEST_F(FontLists, EmbeddedFacesAreFoundForBothKindsOfFont) {
    const GaugeFont regular = embedded("Liberation Sans", 20);
    embedFont(*setup, fileOfFamily("Liberation Sans", 700));
    EmbeddedFontFacesModel faces;
    faces.setFaces(embeddedFaceItems(*setup));
    EXPECT_THAT(faces.rows(), testing::ElementsAre("Liberation Sans Regular", "Liberation Sans Bold"));
    // The model keeps the order of embedding, while its sorted view goes by text, so Bold comes
    // before Regular there.
    EXPECT_EQ("Liberation Sans Bold", faces.sorted().getText(faces.sorted().index(0, 0)).toUtf8());

    // `bitmap` is not embedded and is matched by family and style, here to row 1. `beyond` names
    // the embedded file but a second face, and that file has only face 0.
    GaugeFont bitmap("Liberation Sans", 12), beyond = regular;
    bitmap.style = GaugeFont::Bold;
    beyond.refIndex = 1;
    EXPECT_EQ(0, faces.findFaceRow(regular));
    EXPECT_EQ(1, faces.findFaceRow(bitmap));
    EXPECT_FALSE(faces.findFace(beyond));
    // There is no `setFaces` after the erasure: the lookup must notice by itself that the font has
    // gone.
    eraseFont(*setup, regular.name);
    EXPECT_FALSE(faces.findFace(regular));
    faces.setFaces({});
    EXPECT_EQ(0, faces.rowCount());
}

TEST_F(FontLists, FacesOfEmbeddedFilesJoinThoseOfThePc) {
    GaugeFontFacesModel& faces = GaugeFontFacesModel::instance();
    EXPECT_TRUE(faces.findRow("Liberation Sans"));
    EXPECT_FALSE(faces.findRow("Chicane"));
    embedFont(*setup, renamedFont(folder.path, "Chicane"));
    faces.refresh();
    EXPECT_TRUE(faces.findRow("Chicane"));
    // `launch::async` forces another thread, since a deferred call would run in this one. `get()`
    // rethrows here what `instance()` threw there.
    EXPECT_THROW(std::async(std::launch::async, &GaugeFontFacesModel::instance).get(),
                 quor::InternalException);
}

TEST_F(FontLists, RowsShowTheirFacesAlsoThoseEmbeddedLater) {
    EmbeddedFontFacesModel faces;
    embedded("Liberation Serif", 20);
    embedFont(*setup, fileOfFamily("Liberation Sans", 700, true));
    auto* const grid = new qwx::ModelGrid(frame);
    grid->setCellRenderer(new qwx::ModelTraitsRenderer(faces));
    grid->setModel(&faces.sorted());
    // Both families are embedded after the grid got its model, the second even after the first was
    // shown.
    for (const char* const family : {"Apex", "Kerb"}) {
        embedFont(*setup, renamedFont(folder.path, family));
        faces.setFaces(embeddedFaceItems(*setup));
        settle();
        const wxFont font(wxFontInfo(12).FaceName(quor::String(family)));
        const auto widthOf = [&](const wchar_t* text) {
            int width = 0;
            grid->GetTextExtent(text, &width, nullptr, nullptr, nullptr, &font);
            return width;
        };
        // In a proportional substitute four W would be wider than four i, so equal widths show
        // that the fixed-width face was found.
        EXPECT_EQ(widthOf(L"iiii"), widthOf(L"WWWW")) << family;
    }
    keepPicture(*grid, "font_faces");
}

TEST_F(FontLists, TheMenuHandsOverItsFont) {
    const GaugeFont font("B&W", 12);
    font.writeToItem(*addPage(contents, 1).setupNode());
    qwx::MenuPopup menu;
    GaugeFont chosen;
    {
        // The model dies before the menu is used, so the menu items must work without it.
        GaugeFontModel fonts;
        fonts.rebuild(*setup);
        fonts.buildMenu(menu, [&](const GaugeFont& each) { chosen = each; });
    }
    ASSERT_EQ(1u, menu.GetMenuItemCount());
    EXPECT_EQ("B&W, 12pt", quor::String(menu.FindItemByPosition(0)->GetItemLabelText()).toUtf8());
    menu.SendEvent(menu.FindItemByPosition(0)->GetId());
    EXPECT_EQ(font, chosen);
}

} // namespace
