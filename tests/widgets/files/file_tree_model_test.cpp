#include "widgets/files/file_tree_model.h"

#include <fstream>

#include <gtest/gtest.h>

#include "support/ui_thread.h"
#include "widgets/files/documents_folder.h"

namespace {

class FileTreeModels : public UiThread {};

TEST_F(FileTreeModels, FindOutWhichFoldersHaveNoOthers) {
    const DocumentsFolder documents{"a/b", "e"};
    std::ofstream(documents.path / "e/file").put('x');
    qwx::FileTreeModel tree;
    const auto indexOf = [&](const char* name) { return tree.deepestLoadedNode(documents.at(name)); };
    EXPECT_EQ(tree.rowCount(), 1);
    EXPECT_EQ(tree.rowCount({0, 0}), 0) << "Nothing is read yet";
    ASSERT_TRUE(runUntil([&] { return tree.rowCount({0, 0}) > 0; }));
    EXPECT_EQ(tree.rowCount(indexOf("")), 0);
    ASSERT_TRUE(runUntil([&] { return tree.pathOf(indexOf("e")) == documents.at("e"); }));
    EXPECT_TRUE(runUntil([&] { return !tree.hasChildren(indexOf("e")); }));
    EXPECT_TRUE(tree.hasChildren(indexOf("a")));
}

} // namespace
