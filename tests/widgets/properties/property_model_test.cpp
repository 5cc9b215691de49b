/*
 * Exercises single properties, their weak proxies and the tree model that shows, stores and edits
 * them. TextProperty is a minimal property that emits changed on each setStringValue, and Tree
 * puts four of them under nested headings at fixed rows. A change runs from a property's signal to
 * the model, which updates the conditions of the others and emits its own signals. Tests that
 * assign a field such as value directly bypass this path. The last tests need a window, for
 * editors and system colours.
 */
#include "widgets/properties/property_model.h"

#include <wx/settings.h>
#include <wx/textctrl.h>

#include "framework/serial/xml/archive_xml.h"
#include "support/window_test.h"
#include "widgets/graphics/smart_colour.h"

using quor::ArchiveMode;
using quor::ArchiveXml;
using quor::ModelIndex;
using quor::Property;
using quor::PropertyCategory;
using quor::PropertyModel;
using quor::RCPtr;
using quor::String;
using quor::ValueRole;
using quor::Variant;

namespace {

/// A property with a text, whose default is "-".
class TextProperty : public Property {
  public:
    explicit TextProperty(String name) : name(std::move(name)) {}

    const String& getName() const override { return name; }
    const String& getLabel() const override { return label; }
    const String& getDescription() const override { return description; }
    String getStringValue() const override { return value; }
    void setStringValue(const String& text) override {
        // The value is set before the signal, so that a handler which reads the property sees the
        // new text. An equal text is signalled as well.
        value = text;
        changed.emit(this);
    }
    Variant getVariant() const override { return value; }
    void setVariant(const Variant& variant) override { setStringValue(variant.toString()); }
    using Property::createEditor;
    // Without the using-declaration above, this override would hide any other overloads of the
    // base class. The parent window owns the new control.
    wxWindow* createEditor(quor::Model*, wxWindow* parent) override {
        return new wxTextCtrl(parent, wxID_ANY, value);
    }
    // A new property starts with "-", so it counts as default until a test gives it another text.
    bool isDefault() const override { return value == "-"; }
    bool isInherited() const override { return inherited; }
    void setInherited(bool inherit) override { inherited = inherit; }
    void expire() override {}

    String value = "-";
    bool inherited = false;

  private:
    const String name;
    const String label = "Label";
    const String description = "Description";
};

/// A tree with a top-level property, and a heading that has two properties and another heading.
struct Tree {
    RCPtr<TextProperty> top = new TextProperty("top");
    RCPtr<PropertyCategory> group = new PropertyCategory("group", "Group", "What belongs together");
    RCPtr<TextProperty> first = new TextProperty("first");
    RCPtr<TextProperty> second = new TextProperty("second");
    RCPtr<PropertyCategory> inner = new PropertyCategory("inner", "Inner");
    RCPtr<TextProperty> deep = new TextProperty("deep");

    // Declared last, so it is destroyed first, while the references above still hold the
    // properties.
    PropertyModel model;

    Tree() {
        // The order fixes the rows that groupIndex and firstIndex rely on: "top" is row 0 and
        // "group" row 1, with "first", "second" and "inner" as its rows 0 to 2. A heading has to
        // be in the model before its children, since addProperty throws for an unknown parent.
        model.addProperty(top);
        model.addProperty(group);
        model.addProperty(first, group.get());
        model.addProperty(second, group.get());
        model.addProperty(inner, group.get());
        model.addProperty(deep, inner.get());
    }
    ModelIndex groupIndex(int column = 0) const { return model.index(1, column); }
    ModelIndex firstIndex(int column) const { return model.index(0, column, groupIndex()); }
};

/// Returns the stored elements without the document's declaration.
template <class Serialize>
std::string stored(Serialize serialize) {
    // The callback writes into a fresh archive, and the text is cut right after the "?>" that ends
    // the XML declaration.
    ArchiveXml archive(ArchiveMode::Store);
    serialize(archive);
    const std::string document = archive.toStdString();
    return document.substr(document.find("?>") + 2);
}

} // namespace

TEST(Property, ConditionsSayWhetherItIsShownAndEnabled) {
    TextProperty property("name");
    int changes = 0;
    property.changed.connect([&] { ++changes; });
    EXPECT_FALSE(property.updateEnabled() || property.updateVisible()) << "there are no conditions";

    bool shown = false;
    // Setting a condition applies it at once: the property is disabled here without a call of
    // updateEnabled.
    property.setEnabledWhen([&] { return shown; });
    EXPECT_FALSE(property.isEnabled());
    EXPECT_EQ(0, changes);
    property.setVisibleWhen([&] { return shown; });
    EXPECT_FALSE(property.isVisible());
    // The one change comes from hiding the property; disabling it before emitted nothing.
    EXPECT_EQ(1, changes);
    shown = true;
    // A changed variable has no effect by itself. The update functions evaluate the condition
    // again and return whether the state changed, which is why the second updateVisible returns
    // false.
    EXPECT_TRUE(property.updateEnabled());
    EXPECT_TRUE(property.updateVisible());
    EXPECT_FALSE(property.updateVisible());
    EXPECT_TRUE(property.isEnabled() && property.isVisible());
}

TEST(Property, AValueThatIsNotStoredIsInherited) {
    ArchiveXml archive(ArchiveMode::Load);
    archive.fromString("<with value=\"own\"/><without/>");
    TextProperty property("name");
    // The missing value comes first, so the second round also shows that a stored value ends the
    // inheritance. The scopes find the elements by name, not by their order in the text.
    for (const char* const element : {"without", "with"}) {
        const quor::ArchiveScope scope(element, archive);
        property.serialize(archive);
        EXPECT_EQ(String(element) == "without", property.isInherited());
    }
    EXPECT_EQ("own", property.value);
}

TEST(PropertyWeakProxy, ItForwardsUntilItsPropertyIsGone) {
    RCPtr<TextProperty> target = new TextProperty("name");
    quor::PropertyWeakProxy proxy(target.get());
    EXPECT_FALSE(proxy.isCategory());
    proxy.setStringValue("new");
    EXPECT_EQ("new", target->value);
    EXPECT_EQ("name", proxy.getName());
    EXPECT_TRUE(proxy.isEditable() && !proxy.isDefault() && !proxy.isExpired());

    // This was the one strong reference, so the target dies here. From now on the proxy drops
    // writes and answers with empty texts and null instead of failing.
    target.reset();
    proxy.setStringValue("lost");
    EXPECT_EQ("", proxy.getName());
    EXPECT_EQ("", proxy.getStringValue());
    EXPECT_TRUE(proxy.isExpired() && proxy.isDefault() && !proxy.isEditable());
    EXPECT_EQ(nullptr, proxy.createEditor(nullptr, nullptr));
}

TEST(PropertyWeakProxy, TheProxyOfACategoryKeepsItsTexts) {
    RCPtr<PropertyCategory> target = new PropertyCategory("name", "Label", "Description");
    quor::PropertyWeakProxy proxy(target.get());
    proxy.setExpanded(false);
    EXPECT_TRUE(target->isExpanded()) << "the proxy expands on its own";
    target.reset();
    // The proxy stands for the category itself rather than handing out its target, so its label
    // and expansion remain usable after the target is gone.
    EXPECT_EQ(&proxy, proxy.asCategory());
    EXPECT_EQ("Label", proxy.getLabel());
    EXPECT_FALSE(proxy.isExpanded());
}

TEST(PropertyModel, PropertiesAreFoundAtEveryLevel) {
    Tree tree;
    EXPECT_EQ(2, tree.model.rowCount());
    EXPECT_EQ(3, tree.model.rowCount(tree.groupIndex()));
    EXPECT_EQ(tree.deep.get(), tree.model.findProperty("deep"));
    EXPECT_EQ(nullptr, tree.model.findProperty("none"));
    EXPECT_EQ(tree.first.get(), tree.model.propertyAt(tree.firstIndex(1)));
    // An existing category is returned as it is; the label is for a new one.
    EXPECT_EQ(tree.group.get(), tree.model.getOrAddCategory("group", ""));
    // getCategory looks at the top level, while findProperty goes down to "deep" two headings
    // below.
    EXPECT_EQ(nullptr, tree.model.getCategory("inner")) << "it isn't at the top";
    PropertyCategory* const added = tree.model.getOrAddCategory("new", "New");
    EXPECT_EQ(added, tree.model.getCategory("new"));
    TextProperty stranger("stranger");
    // The stranger was not added to this model, so it can't be a parent in it.
    EXPECT_THROW(tree.model.addProperty(new TextProperty("child"), &stranger), quor::InternalException);
}

TEST(PropertyModel, CellsTellWhatAPropertyIs) {
    Tree tree;
    const PropertyModel& model = tree.model;
    EXPECT_EQ("Label", model.getText(tree.firstIndex(0)));
    EXPECT_EQ("-", model.getText(tree.firstIndex(1)));
    EXPECT_EQ("Description", model.getText(tree.firstIndex(1), ValueRole::Description));
    EXPECT_EQ("first", model.getText(tree.firstIndex(0), ValueRole::Name));
    // The tree has two rows at the top, so row 7 doesn't exist and gives an empty text.
    EXPECT_EQ("", model.getText(model.index(7, 0)));

    EXPECT_EQ(7 | quor::ModelFlag::Default, model.getFlags(tree.firstIndex(1)));
    // Assigned without a signal: the flags are worked out from the property when they are asked
    // for, so Default is gone at once.
    tree.first->value = "own";
    EXPECT_EQ(7, model.getFlags(tree.firstIndex(1)));
    EXPECT_EQ(5 | quor::ModelFlag::Default | quor::ModelFlag::Category, model.getFlags(tree.groupIndex()));
    EXPECT_EQ(0, model.getFlags(ModelIndex()));

    // A heading covers both columns from the first one, which leaves a span of 0 for the second.
    EXPECT_EQ(2, model.columnSpan(tree.groupIndex(0)));
    EXPECT_EQ(0, model.columnSpan(tree.groupIndex(1)));
    EXPECT_EQ(1, model.columnSpan(tree.firstIndex(1)));
}

TEST(PropertyModel, AConditionFollowsTheValuesOfOthers) {
    Tree tree;
    // "top" is still "-", so the condition hides "deep" right here, before the handlers below are
    // connected and could count it.
    tree.deep->setVisibleWhen([&] { return tree.top->value == "show"; });
    std::vector<Property*> told;
    int changes = 0;
    tree.model.propertyChanged.connect([&](Property* property) { told.push_back(property); });
    tree.model.changed.connect([&] { ++changes; });
    tree.top->setStringValue("show");
    EXPECT_TRUE(tree.deep->isVisible());
    // "deep" is told before "top": the model updates the conditions first and passes on the
    // original change last. A handler for "top" thus finds the visibility of the others up to
    // date.
    EXPECT_EQ((std::vector<Property*>{tree.deep.get(), tree.top.get()}), told);
    EXPECT_EQ(2, changes);
}

TEST(PropertyModel, ItMayBeFilledAnewOrDestroyedWhileAPropertyTellsOfAChange) {
    auto tree = std::make_unique<Tree>();
    // This reference keeps the property alive while clear() or the end of the tree drops the
    // others in the middle of its signal.
    const RCPtr<TextProperty> top = tree->top;
    // Despite its name, the condition is true, and so shows "first", while "top" has its default.
    // The text "new" then hides "first", which is a second change within the first one.
    const auto hideFirst = [&] { return tree->top->value == "-"; };
    tree->first->setVisibleWhen(hideFirst);
    const auto refilling = tree->model.propertyChanged.connect([&] {
        // Clearing before adding keeps the count at one row, however often the handler runs for a
        // single edit.
        tree->model.clear();
        tree->model.addProperty(tree->top);
    });
    top->setStringValue("new");
    EXPECT_EQ(1, tree->model.rowCount());

    refilling.disconnect();
    // The handler destroys the model whose signal is being emitted, together with the condition
    // that reads through the tree pointer.
    tree->model.propertyChanged.connect([&] { tree.reset(); });
    top->setStringValue("newer");
    EXPECT_EQ(nullptr, tree);
    top->setStringValue("newest"); // nothing is connected any more
}

TEST(PropertyModel, ValuesAreStoredInElementsOfTheirCategories) {
    Tree tree;
    tree.top->value = "1";
    tree.deep->value = "2";
    // "first" and "second" have their default and are left out. The headings have no value of
    // their own and appear because "deep" lies below them.
    const std::string nested =
        "<top value=\"1\"/><group value=\"\"><inner value=\"\"><deep value=\"2\"/></inner></group>";
    // The flat form keeps the heading right above a property and drops the outer one, so "inner"
    // moves to the top.
    const std::string flat = "<top value=\"1\"/><inner value=\"\"><deep value=\"2\"/></inner>";
    EXPECT_EQ(nested, stored([&](ArchiveXml& archive) { tree.model.serialize(archive); }));
    EXPECT_EQ(flat, stored([&](ArchiveXml& archive) { tree.model.serializeFlat(archive); }));

    for (const bool isFlat : {false, true}) {
        Tree loaded;
        // Neither text has an element for "first", so loading must leave this value alone.
        loaded.first->value = "kept";
        ArchiveXml archive(ArchiveMode::Load);
        archive.fromString(isFlat ? flat : nested);
        if (isFlat)
            loaded.model.serializeFlat(archive);
        else
            loaded.model.serialize(archive);
        EXPECT_EQ("1", loaded.top->value);
        EXPECT_EQ("2", loaded.deep->value);
        EXPECT_EQ("kept", loaded.first->value);
    }
    // A heading that isn't stored takes its whole branch with it, including "deep", which still
    // has the value 2.
    tree.group->setStored(false);
    EXPECT_EQ("<top value=\"1\"/>", stored([&](ArchiveXml& archive) { tree.model.serialize(archive); }));
}

struct PropertyEditors : WindowTest {
    Tree tree;
};

TEST_F(PropertyEditors, APropertyMakesItsEditorAndTakesItBack) {
    const quor::ModelEditorStyle style;
    const ModelIndex index = tree.firstIndex(1);
    // A heading has no value to edit, so it gets no editor.
    EXPECT_EQ(nullptr, tree.model.createEditor(frame, &tree.model, tree.groupIndex(), style, nullptr));
    wxWindow* const editor = tree.model.createEditor(frame, &tree.model, index, style, nullptr);
    ASSERT_NE(nullptr, editor);
    EXPECT_TRUE(tree.model.finishEditor(editor, &tree.model, index, style, nullptr));
    // The control need not be gone when finishEditor returns, so the test waits until the frame
    // has no children.
    EXPECT_TRUE(runUntil([&] { return frame->GetChildren().empty(); }));
}

TEST_F(PropertyEditors, HeadingsAndValuesThatAreNotOwnHaveColours) {
    const PropertyModel& model = tree.model;
    const auto grey = qwx::toColourRgba(wxSystemSettings::GetColour(wxSYS_COLOUR_GRAYTEXT));
    EXPECT_EQ(std::nullopt, model.getColour(tree.firstIndex(1), ValueRole::TextColour));
    // Inheriting greys the value in column 1 and not the label; disabling the property greys the
    // label as well.
    tree.first->inherited = true;
    EXPECT_EQ(grey, model.getColour(tree.firstIndex(1), ValueRole::TextColour));
    EXPECT_EQ(std::nullopt, model.getColour(tree.firstIndex(0), ValueRole::TextColour));
    tree.first->setEnabled(false);
    EXPECT_EQ(grey, model.getColour(tree.firstIndex(0), ValueRole::TextColour));
    EXPECT_EQ(std::nullopt, model.getColour(tree.firstIndex(0), ValueRole::BackgroundColour));
    EXPECT_NE(std::nullopt, model.getColour(tree.groupIndex(), ValueRole::BackgroundColour));
}
