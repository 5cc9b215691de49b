/*
 * These tests move a cursor through a small XML tree by name, in order, or from sibling to
 * sibling. Entering goes one level down even when nothing is found, and leaving goes back up, so
 * calls have to be paired. Within an element the cursor remembers how far it has come, so repeated
 * calls find later children. Building a document by appending at the cursor and iterating over one
 * name are checked at the end.
 */
#include "framework/serial/xml/dom_cursor.h"

#include <gtest/gtest.h>

using quor::Dom;
using quor::DomCursor;

namespace {

std::string textAt(const DomCursor& cursor) {
    return cursor.isValid() ? Dom::nodeToString(*cursor.node()) : "none";
}

// Enters an element, returns it as XML, and leaves it again.
std::string entered(DomCursor& cursor, std::string_view name) {
    const std::string text = textAt(cursor.enter(name));
    // Also needed when nothing was found, since the cursor went down a level all the same.
    cursor.leave();
    return text;
}

std::string enteredNext(DomCursor& cursor) {
    const std::string text = textAt(cursor.enterNext());
    cursor.leave();
    return text;
}

class DomCursorTest : public testing::Test {
  protected:
    // Each test starts inside "r", with none of its children visited.
    DomCursorTest() {
        EXPECT_TRUE(dom.parse("<r><a>1</a><b>2</b><a>3</a>text</r>"));
        cursor.reset(dom);
        cursor.enter("r");
    }

    Dom dom;
    DomCursor cursor;
};

} // namespace

// Each name goes on from its own last find. That is why "b" is found after the second "a",
// although it stands before it, and why a search for a missing name disturbs nothing.
TEST_F(DomCursorTest, EntersEqualNamesInTurn) {
    EXPECT_EQ(entered(cursor, "a"), "<a>1</a>");
    EXPECT_EQ(entered(cursor, "missing"), "none");
    EXPECT_EQ(entered(cursor, "a"), "<a>3</a>");
    EXPECT_EQ(entered(cursor, "b"), "<b>2</b>");
    EXPECT_EQ(entered(cursor, "a"), "none");
    EXPECT_EQ(entered(cursor, "b"), "none");
    EXPECT_EQ(entered(cursor, "a"), "none");
}

TEST_F(DomCursorTest, WalksAllChildren) {
    for (const char* const expected : {"<a>1</a>", "<b>2</b>", "<a>3</a>", "text", "none", "none"})
        EXPECT_EQ(enteredNext(cursor), expected);
    // Entering the last child still works after the walk has used up all children.
    cursor.enterLast();
    EXPECT_EQ(textAt(cursor), "text");
    EXPECT_FALSE(DomCursor(cursor).descend().isValid()) << "a text has no children";
}

TEST_F(DomCursorTest, GoesOnToTheNextOfAName) {
    cursor.enter("a");
    EXPECT_TRUE(cursor.findSibling("b"));
    EXPECT_EQ(textAt(cursor), "<b>2</b>");
    EXPECT_TRUE(cursor.findSibling("a"));
    EXPECT_EQ(textAt(cursor), "<a>3</a>");
    // The search only goes forward, and no other "a" follows this one.
    EXPECT_FALSE(cursor.findSibling("a"));
}

TEST_F(DomCursorTest, ReturnsFromMissingNodes) {
    // Four steps into nothing are still four levels, so the four leaves below end at "r" again.
    cursor.enter("missing").enter("a").enterNext().enterLast();
    EXPECT_FALSE(cursor.isValid());
    cursor.leave().leave().leave().leave();
    EXPECT_EQ(cursor.node(), dom.root().findElement("r"));
    // The first leave reaches the root. The second has nowhere to go and stays there.
    cursor.leave().leave();
    EXPECT_EQ(cursor.node(), &dom.root());
    EXPECT_EQ(cursor.parentNode(), nullptr);
}

TEST_F(DomCursorTest, CopiesMoveAlone) {
    DomCursor copy = cursor;
    EXPECT_EQ(entered(copy, "a"), "<a>1</a>");
    EXPECT_EQ(entered(cursor, "a"), "<a>1</a>");
    EXPECT_EQ(entered(copy, "a"), "<a>3</a>");
    // The copy has read two elements and the cursor one, yet they are equal, as both stand at "r".
    EXPECT_TRUE(copy == cursor);
}

TEST(DomCursor, BuildsADocument) {
    Dom dom;
    DomCursor cursor(dom);
    // Appending enters the new node. Without a leave the text therefore goes into "a", and the
    // text itself has to be left before "b" can become its sibling.
    cursor.appendChild(std::make_unique<quor::DomElement>("a"));
    cursor.appendChild(std::make_unique<quor::DomText>("text")).leave();
    cursor.appendChild(std::make_unique<quor::DomElement>("b")).leave().leave();
    EXPECT_EQ(Dom::childrenToString(dom.root()), "<a>text<b/></a>");
}

TEST(DomChildIterator, VisitsOneName) {
    Dom dom;
    ASSERT_TRUE(dom.parse("<b/><a>1</a>x<a>2</a>"));
    quor::DomChildIterator items(dom.root(), "a");
    // The iterator starts in front of the first match, so next comes before any access. It passes
    // over "b" and the text between the two matches.
    ASSERT_TRUE(items.next());
    ASSERT_TRUE(items.next());
    EXPECT_EQ(Dom::nodeToString(*items.element()), "<a>2</a>");
    EXPECT_FALSE(items.next());
    EXPECT_FALSE(quor::DomChildIterator(dom.root(), "c").next());
}
