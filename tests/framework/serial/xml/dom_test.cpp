/*
 * These tests cover the XML tree itself: finding and making elements by path, copying, moving and
 * removing nodes, and reading and writing files. Each node knows its parent, and the tests check
 * that this stays true when children change hands. Trees are mostly compared by the text they are
 * written as.
 */
#include "framework/serial/xml/dom.h"

#include <filesystem>

#include <gtest/gtest.h>

#include "support/temporary_folder.h"

using quor::Dom;
using quor::DomElement;

TEST(Dom, FindsAndMakesPaths) {
    Dom dom;
    EXPECT_EQ(Dom::findPath(dom.root(), "a/b"), nullptr);
    DomElement* const made = Dom::ensurePath(dom.root(), "a/b");
    ASSERT_NE(made, nullptr);
    EXPECT_EQ(Dom::ensurePath(dom.root(), "a/b"), made);
    // Empty steps from leading, doubled or trailing slashes are ignored.
    EXPECT_EQ(Dom::findPath(dom.root(), "/a//b/"), made);
    // An empty path means the starting node itself, but the root of a document gives null here,
    // while an element gives itself.
    EXPECT_EQ(Dom::findPath(dom.root(), ""), nullptr);
    EXPECT_EQ(Dom::findPath(*made, ""), made);
    EXPECT_EQ(Dom::nodeToString(dom.root()), "<a><b/></a>");
}

TEST(Dom, CopiesAreIndependent) {
    Dom dom;
    ASSERT_TRUE(dom.parse("<a x='1' y='2'><b>text</b><!--note--><![CDATA[raw]]></a>"));
    DomElement& source = *dom.root().findElement("a");
    // The clone is deep: later changes to attributes and children of the source must not show in
    // it.
    const auto copy = source.clone();
    const std::string written = Dom::nodeToString(source);
    EXPECT_EQ(Dom::nodeToString(*copy), written);

    source.setAttribute("x", "3");
    source.findElement("b")->remove();
    EXPECT_EQ(Dom::nodeToString(*copy), written);
    EXPECT_EQ(Dom::nodeToString(source), "<a x=\"3\" y=\"2\"><!--note--><![CDATA[raw]]></a>");

    // After "b" is gone the element has two children, and copying them from itself adds two more.
    // The copy must stop at the children that were there at the start, or it would chase its own
    // additions.
    source.copyChildren(source);
    EXPECT_EQ(source.children().size(), 4u);
}

TEST(Dom, KnowsParentsAfterMoves) {
    Dom dom;
    DomElement& first = dom.root().appendElement("first");
    DomElement& second = dom.root().appendElement("second");
    DomElement& child = first.appendElement("child");
    // The child belongs to "first", so asking "second" to remove it must change nothing.
    second.removeChild(child);
    EXPECT_EQ(first.firstChild(), &child);
    // Swapping has to update the parent of each moved child; remove relies on it to take the child
    // out of "second".
    first.swapChildren(second);
    EXPECT_EQ(child.parent(), &second);
    child.remove();
    EXPECT_FALSE(second.hasChildren());
}

TEST(Dom, TellsAbsentAttributesFromEmptyOnes) {
    Dom dom;
    ASSERT_TRUE(dom.parse("<a x=''>text</a>"));
    const DomElement& element = *dom.root().findElement("a");
    EXPECT_EQ(element.attribute("x"), "");
    // Names are case-sensitive, and an absent attribute gives no value at all, unlike the empty
    // text of "x". A text node may be asked too and has none.
    EXPECT_EQ(element.attribute("X"), std::nullopt);
    EXPECT_EQ(element.firstChild()->attribute("x"), std::nullopt);
}

TEST(Dom, KeepsFiles) {
    const TemporaryFolder folder;
    const std::filesystem::path path = folder.path / "döm.xml";
    Dom dom;
    // The blanks around the value must survive the file, as must the characters outside ASCII in
    // both value and file name.
    dom.root().appendElement("a").setAttribute("b", " é ");
    dom.writeFile(path.native());
    Dom again;
    again.readFile(path.native());
    EXPECT_EQ(Dom::nodeToString(again.root()), Dom::nodeToString(dom.root()));
    // With the file gone, reading must throw and name the path instead of leaving an empty
    // document.
    std::filesystem::remove(path);
    try {
        again.readFile(path.native());
        FAIL();
    } catch (const quor::Exception& error) {
        EXPECT_EQ(error.message().toUtf8(), "Could not open file for reading: " + path.native());
    }
}
