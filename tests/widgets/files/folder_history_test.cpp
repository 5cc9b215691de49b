#include "widgets/files/folder_history.h"

#include <gtest/gtest.h>

using quor::ShellPath;

TEST(FolderHistory, ForgetsWhatLayAheadOnAnotherWay) {
    const ShellPath a = ShellPath::at("/a"), b = ShellPath::at("/b"), c = ShellPath::at("/c");
    qwx::FolderHistory history;
    EXPECT_FALSE(history.back().isValid());
    EXPECT_FALSE(history.forward().isValid());
    for (const ShellPath& folder : {a, b, b, c}) history.push(folder);
    EXPECT_EQ(history.back(), b);
    history.push(b);
    EXPECT_TRUE(history.canGoForward());
    EXPECT_EQ(history.back(), a);
    EXPECT_FALSE(history.canGoBack());
    EXPECT_EQ(history.forward(), b);
    history.push(a);
    EXPECT_FALSE(history.canGoForward());
    EXPECT_EQ(history.back(), b);
}
