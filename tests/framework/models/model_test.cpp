/*
 * Checks what a model answers by itself and what it passes on to the model it delegates to. A
 * proxy translates indexes one step in each direction, and the base class chains these steps to
 * reach any model below it, for single indexes as well as for selections. Change signals are
 * tested for handlers that call back, throw or delete the model.
 */
#include "framework/models/model.h"

#include <gtest/gtest.h>

#include "framework/models/random_access_model.h"

using namespace quor;

namespace {

class PlainModel : public Model {};

/// Shows the rows of another model except its first.
class WithoutFirst : public Model {
  public:
    // The source is held by reference and must outlive the proxy.
    explicit WithoutFirst(Model& source) : source(source) {}
    Model* delegateFor() const override { return &source; }
    int rowCount(const ModelIndex& parent = {}) const override { return source.rowCount(parent) - 1; }
    // Negative rows, as in headers and null indexes, pass unchanged. Others move down by one, so
    // row 0 here is row 1 of the source.
    ModelIndex mapToDelegate(const ModelIndex& index) const override {
        return index.row() < 0 ? index : ModelIndex(index.row() + 1, index.column());
    }
    // Row 0 of the source is hidden and has no place here, which a null index tells the caller.
    ModelIndex mapFromDelegate(const ModelIndex& index) const override {
        return index.row() < 1 ? ModelIndex() : ModelIndex(index.row() - 1, index.column());
    }

  private:
    Model& source;
};

} // namespace

TEST(Model, AnswersNeutrallyWithoutADelegate) {
    PlainModel model;
    const ModelIndex cell(3, 2);
    EXPECT_EQ(model.getFlags(cell), 7);
    EXPECT_EQ(model.rowCount(), 0);
    EXPECT_EQ(model.columnCount(), 1);
    EXPECT_FALSE(model.isValid(cell));
    EXPECT_FALSE(model.isValid(ModelIndex()));
    EXPECT_TRUE(model.isExpanded(ModelIndex()));
    EXPECT_FALSE(model.isExpanded(cell));
    EXPECT_TRUE(model.nextIndex({}).isNull());
    EXPECT_TRUE(model.previousIndex({}).isNull());
    EXPECT_TRUE(model.getHeaderValue(cell, ValueRole::Icon).isEmpty());
}

TEST(Model, StopsModelsThatNotifyEachOtherForEver) {
    PlainModel model;
    int emissions = 0;
    // Each emission starts the next one inside itself. The first and 100 nested ones get through,
    // then notifyChanged returns without emitting, which ends the recursion.
    model.changed.connect([&] {
        ++emissions;
        model.notifyChanged();
    });
    model.notifyChanged();
    EXPECT_EQ(emissions, 101);
}

TEST(Model, MayDieOrThrowWhileItNotifies) {
    auto* model = new PlainModel;
    // Once the handler returns, notifyChanged must not touch the model any more.
    model->changed.connect([&] { delete model; });
    model->notifyChanged();

    PlainModel other;
    other.changed.connect([] { throw 1; });
    // 200 rounds are more than the nesting limit of about 100. If an exception left the depth
    // counted up, the later rounds would stay silent and throw nothing.
    for (int time = 0; time < 200; ++time) EXPECT_THROW(other.notifyChanged(), int);
}

TEST(Model, FindsAndComparesTexts) {
    DequeModel<String> model;
    model.assign({"x", "ABC", "abc", "d"});
    // Without regard to case, "ABC" in row 1 is the first match; with it, "abc" in row 2 is. The
    // whole text has to match, so "ab" finds nothing.
    EXPECT_EQ(model.find("abc", ValueRole::Text, false).row(), 1);
    EXPECT_EQ(model.find("abc", ValueRole::Text, true).row(), 2);
    EXPECT_TRUE(model.find("ab", ValueRole::Text, false).isNull());
    EXPECT_EQ(model.compare(model.index(1, 0), model.index(2, 0)), 0);
    EXPECT_LT(model.compare(model.index(2, 0), model.index(3, 0)), 0);

    // In a proxy, the result is the proxy's own row.
    const WithoutFirst proxy(model);
    EXPECT_EQ(proxy.find("abc", ValueRole::Text, true).row(), 1);
    EXPECT_TRUE(proxy.find("x", ValueRole::Text, true).isNull());
}

TEST(Model, ComparesByTheSortKeysWhenBothHaveOne) {
    struct Traits : FieldTraitsColumns<int> {
        Traits() {
            Column& column = columns.emplace_back();
            column.textGetter = [](int number) { return formatInteger(number); };
            // By key 10 is greater than 9, though as text "10" comes before "9". Zero has no key,
            // so a comparison with it uses the texts of both sides.
            column.roleGetters[ValueRole::SortKey] = [](int number) {
                return number == 0 ? Variant() : Variant(number);
            };
        }
    };
    VectorModel<int, Traits> model;
    model.rows() = {10, 9, 0};
    EXPECT_GT(model.compare(model.index(0, 0), model.index(1, 0)), 0);
    EXPECT_GT(model.compare(model.index(1, 0), model.index(2, 0)), 0);
    EXPECT_LT(model.compare(model.index(2, 0), model.index(1, 0)), 0);
}

TEST(Model, MapsAlongItsChain) {
    DequeModel<String> root;
    root.assign({"a", "b", "c", "d"});
    WithoutFirst middle(root);
    // Without the cast this would be a call of the copy constructor, and top would not be a proxy
    // of middle.
    WithoutFirst top(static_cast<Model&>(middle));
    PlainModel stranger;

    const ModelIndex first(0, 0);
    // Row 0 of top is row 1 of middle and row 2 of root, which holds "c".
    EXPECT_EQ(top.getText(first), "c");
    EXPECT_EQ(top.rootModel(), &root);
    EXPECT_EQ(top.rootIndexAt(1, 0), ModelIndex(3, 0));
    EXPECT_EQ(top.mapToModel(first, &top), first);
    EXPECT_EQ(top.mapToModel(first, &middle), ModelIndex(1, 0));
    EXPECT_EQ(top.mapToModel(first, &root), ModelIndex(2, 0));
    EXPECT_TRUE(top.mapToModel(first, &stranger).isNull());
    EXPECT_EQ(top.mapFromModel(&root, ModelIndex(3, 0)), ModelIndex(1, 0));
    EXPECT_TRUE(top.mapFromModel(&root, ModelIndex(1, 0)).isNull());

    // Of root rows 0 to 2, top shows row 2 alone, as its row 0. The anchor at root row 0 therefore
    // becomes null, while current survives.
    ModelSelection selected(ModelIndex(0, 0), ModelIndex(2, 0), &root);
    const ModelSelection shown = top.mapSelectionFromModel(&root, selected);
    EXPECT_EQ(shown, ModelSelection(ModelIndex(0, 0)));
    EXPECT_TRUE(shown.anchor().isNull());
    EXPECT_EQ(shown.current(), ModelIndex(0, 0));
    EXPECT_EQ(top.mapSelectionToRoot(shown), ModelSelection(ModelIndex(2, 0)));
    EXPECT_TRUE(top.mapSelectionToModel(shown, &stranger).isEmpty());

    EXPECT_TRUE(top.eraseSelection(shown));
    EXPECT_EQ(root.rowCount(), 3);
    EXPECT_EQ(top.getText(first), "d");
}

TEST(Model, StepsAnIndexInsideItsParent) {
    DequeModel<String> model;
    model.assign({"a", "b", "c"});
    // The steps are columns first, then rows. A step past the edge gives no index instead of
    // stopping at the edge. A number that is -1 stays -1 whatever the step, so a whole row can
    // move up but not sideways.
    EXPECT_EQ(model.moveIndexBy(ModelIndex(1, 0), 0, 1), ModelIndex(2, 0));
    EXPECT_EQ(model.moveIndexBy(ModelIndex(1, 0), 0, 2), std::nullopt);
    EXPECT_EQ(model.moveIndexBy(ModelIndex(1, 0), -1, 0), std::nullopt);
    EXPECT_EQ(model.moveIndexBy(ModelIndex(1, -1), 5, -1), ModelIndex(0, -1));
    EXPECT_EQ(model.moveIndexBy(ModelIndex(-1, 0), 0, -9), ModelIndex(-1, 0));
}
