/*
 * Checks models that keep their rows in a container and describe their columns with traits. Rows
 * can be changed through the model, which announces each change, or directly through rows(), which
 * the tests use to prepare data quietly. ModelEvents records the signals as texts in the order
 * they come, and take hands over those since the last call. The traits supply texts, flags,
 * setters and editors, and a reversed view checks that indexes are translated before they reach
 * them.
 */
#include "framework/models/random_access_model.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "framework/models/model_events.h"

using namespace quor;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

using Texts = DequeModel<String>;

std::string shown(const Model& model) {
    std::string texts;
    for (int row = 0; row < model.rowCount(); ++row) texts += model.getText(model.index(row, 0)).toUtf8();
    return texts;
}

void fill(Texts& model, const char* letters) {
    // The view of length 1 is needed because the letters are not terminated one by one. Each byte
    // becomes a row, so the letters must be ASCII.
    for (; *letters; ++letters) model.rows().push_back(String(std::string_view(letters, 1)));
}

// The column is left open, so each entry stands for a whole row. The order given is kept, which
// lets tests pass rows unsorted.
ModelSelection rowsOf(std::initializer_list<int> rows) {
    ModelSelection selection;
    for (const int row : rows) selection.add(ModelIndex(row, -1));
    return selection;
}

struct Sensor {
    String name;
    int gain = 1;
    bool isFixed = false;
};

// No window exists at this address. It may be compared and handed on, but never read through.
wxWindow* const anEditor = reinterpret_cast<wxWindow*>(0x10);

/// Name and gain; the gain of a fixed sensor is greyed.
class SensorTraits : public FieldTraitsColumns<Sensor> {
  public:
    SensorTraits() {
        Column& name = columns.emplace_back();
        name.text = "Sensor";
        name.helpId = "SensorModel/name";
        name.columnId = 7;
        name.textGetter = [](const Sensor& sensor) { return sensor.name; };

        Column& gain = columns.emplace_back();
        gain.flagsGetter = [](const Sensor& sensor) {
            return sensor.isFixed ? ModelFlag::Selectable | ModelFlag::Greyed : ModelFlag::OrdinaryCell;
        };
        // This column has no getter for its text, so the text is made from this value.
        gain.roleGetters[ValueRole::Value] = [](const Sensor& sensor) { return Variant(sensor.gain); };
        // The result decides whether setValue succeeds and whether the cell is announced as
        // changed.
        gain.roleSetters[ValueRole::Value] = [](Sensor& sensor, const Variant& value) {
            sensor.gain = value.toInt();
            return !sensor.isFixed;
        };
        // The lambda holds this, so the traits must stay where they were constructed, or edited
        // would be written in the wrong object.
        gain.editorFactory = [this](Sensor& sensor, const FieldTraitsEditorParams& params) {
            edited = params;
            return sensor.isFixed ? nullptr : anEditor;
        };
    }

    FieldTraitsEditorParams edited;
};

using Sensors = VectorModel<Sensor, SensorTraits>;

/// Shows another model's rows from the last to the first.
class Reversed : public Model {
  public:
    explicit Reversed(Model& source) : source(source) {}
    Model* delegateFor() const override { return &source; }
    // With 3 rows, row 2 becomes 3 - 1 - 2 = 0, and row 0 becomes 2. The mapping is its own
    // inverse, so both directions share it.
    ModelIndex mapToDelegate(const ModelIndex& index) const override {
        return index.row() < 0 ? index : ModelIndex(source.rowCount() - 1 - index.row(), index.column());
    }
    ModelIndex mapFromDelegate(const ModelIndex& index) const override { return mapToDelegate(index); }

  private:
    Model& source;
};

} // namespace

TEST(RandomAccessModel, AnnouncesWhatComesAndGoes) {
    Texts model;
    fill(model, "abc");
    ModelEvents events(model);

    model.insertRow(0, "x");
    EXPECT_THAT(events.take(), ElementsAre("inserted : 0-0", "changed"));
    // A position past the end means the end, here row 4 after the four rows present.
    model.insertRow(9, "y");
    EXPECT_EQ(shown(model), "xabcy");
    EXPECT_THAT(events.take(), ElementsAre("inserted : 4-4", "changed"));

    // Rows are matched by position: going from 5 to 2 removes rows 2 to 4, and the new texts in
    // rows 0 and 1 are covered by "changed".
    model.assign({"1", "2"});
    EXPECT_THAT(events.take(), ElementsAre("removed : 2-4", "changed"));
    model.assign({"1", "2", "3"});
    EXPECT_THAT(events.take(), ElementsAre("inserted : 2-2", "changed"));
    model.assign({"4", "5", "6"});
    EXPECT_THAT(events.take(), ElementsAre("changed"));

    int rowsWhenCleared = -1;
    // Handlers must find the rows already gone when rowsRemoved arrives.
    model.rowsRemoved.connect([&] { rowsWhenCleared = model.rowCount(); });
    model.clear();
    EXPECT_EQ(rowsWhenCleared, 0);
    EXPECT_THAT(events.take(), ElementsAre("removed : 0-2", "changed"));
    model.clear();
    EXPECT_THAT(events.take(), ElementsAre("changed"));
}

TEST(RandomAccessModel, ErasesSelectedRows) {
    Texts model;
    fill(model, "012345");
    ModelEvents events(model);
    // Rows go from the highest to the lowest, so that no removal shifts a row still to be removed.
    // Row 99 does not exist and is passed over; a selection of nothing but such rows fails, as
    // below.
    EXPECT_TRUE(model.eraseSelection(rowsOf({3, 1, 4, 99})));
    EXPECT_EQ(shown(model), "025");
    EXPECT_THAT(events.take(), ElementsAre("removed : 4-4", "removed : 3-3", "removed : 1-1", "changed"));

    EXPECT_TRUE(model.eraseSelection({}));
    EXPECT_FALSE(model.eraseSelection(rowsOf({3})));
    EXPECT_FALSE(model.eraseRow(-1));
    EXPECT_THAT(events.take(), IsEmpty());
}

TEST(RandomAccessModel, MovesSelectedRows) {
    // The rows move by one place together or not at all: with rows 0 and 2 going up, row 0 has no
    // room, so row 2 stays too.
    const struct {
        std::initializer_list<int> selected;
        int direction;
        bool moves;
        const char* expected;
    } steps[] = {{{1, 2}, -1, true, "BCADE"}, {{0, 2}, -1, false, "ABCDE"}, {{1, 3}, 1, true, "ACBED"},
                 {{4}, 1, false, "ABCDE"},    {{}, 1, false, "ABCDE"},      {{77}, -1, false, "ABCDE"}};
    for (const auto& step : steps) {
        Texts model;
        fill(model, "ABCDE");
        EXPECT_EQ(model.moveSelection(rowsOf(step.selected), step.direction), step.moves);
        EXPECT_EQ(shown(model), step.expected);
    }

    // The target is a row counted before the move, and -1 means the end. Moving rows 0 and 4 to 2
    // puts A and E before C; A has left its place above, so the block starts at 2 - 1 = 1. Moved
    // rows keep their order in the model, even when selected as 2, 1. Nothing selected gives -1.
    const struct {
        std::initializer_list<int> selected;
        int target;
        int first;
        const char* expected;
    } blocks[] = {{{1, 3}, 0, 0, "BDACE"},
                  {{0, 2}, -1, 3, "BDEAC"},
                  {{0, 4}, 2, 1, "BAECD"},
                  {{2, 1}, 2, 1, "ABCDE"},
                  {{}, 2, -1, "ABCDE"}};
    for (const auto& block : blocks) {
        Texts model;
        fill(model, "ABCDE");
        EXPECT_EQ(model.moveRows(rowsOf(block.selected), block.target), block.first);
        EXPECT_EQ(shown(model), block.expected);
    }
}

TEST(RandomAccessModel, WritingPastTheEndAppendsTheNewRow) {
    Sensors model;
    ModelEvents events(model);
    // Row 0 of an empty model is the place just past the end. Writing there needs newRow to make a
    // row, and without it the write is refused silently.
    EXPECT_FALSE(model.setValue(model.index(0, 1), ValueRole::Value, 5));
    EXPECT_THAT(events.take(), IsEmpty());

    model.newRow = [] { return Sensor{"New"}; };
    EXPECT_TRUE(model.setValue(model.index(0, 1), ValueRole::Value, 5));
    EXPECT_THAT(events.take(), ElementsAre("inserted : 0-0", "changed", "changed 0/1"));
    EXPECT_EQ(model.rows()[0].name, "New");
    EXPECT_EQ(model.rows()[0].gain, 5);
    // With one row present, row 1 would be the new one. Row 2 is too far and adds nothing.
    EXPECT_FALSE(model.setValue(model.index(2, 1), ValueRole::Value, 5));
}

TEST(RandomAccessModel, ShowsNumbersAndTextsByThemselves) {
    VectorModel<unsigned> numbers;
    // The largest 32-bit unsigned number would show as -1 if it went through an int.
    numbers.rows() = {4294967295u, 7};
    EXPECT_EQ(numbers.getText(numbers.index(0, 0)), "4294967295");
    EXPECT_EQ(numbers.getText(numbers.index(1, 0), ValueRole::SecondText), "7");
    EXPECT_EQ(numbers.getText(numbers.index(1, 0), ValueRole::Name), "");
    EXPECT_FALSE(numbers.setValue(numbers.index(0, 0), ValueRole::Value, 1));

    DequeModel<std::pair<String, int>> pairs;
    pairs.append({"here", 1});
    EXPECT_EQ(shown(pairs), "here");
}

TEST(RandomAccessModel, HoldsRowsThatCannotBeCopied) {
    struct Traits : FieldTraitsColumns<std::unique_ptr<int>> {};
    VectorModel<std::unique_ptr<int>, Traits> model;
    // A copy of a row anywhere in these calls would not compile. Rows 0 1 2 3 become 3 0 1 2 by
    // the move, then 3 1 2.
    for (int number = 0; number < 4; ++number) model.append(std::make_unique<int>(number));
    model.moveRows(rowsOf({3}), 0);
    model.eraseRow(1);
    EXPECT_EQ(*model.rows()[0], 3);
    EXPECT_EQ(*model.rows()[1], 1);
}

TEST(ModelAddTraits, AnswersFromTheColumns) {
    Sensors model;
    model.rows() = {{"Oil", 3}, {"Fuel", 4, true}};
    const ModelIndex oil = model.index(0, 0), oilGain = model.index(0, 1), fuelGain = model.index(1, 1);

    EXPECT_EQ(model.getText(oil, ValueRole::SecondText), "Oil");
    EXPECT_EQ(model.getText(oilGain), "3"); // the text of the value
    EXPECT_EQ(model.getText(model.index(0, 2)), "");
    EXPECT_EQ(model.getFlags(oil), 7);
    // 65 is Selectable, 1, together with Greyed, 64. A cell in a row that does not exist has the
    // ordinary flags, 7.
    EXPECT_EQ(model.getFlags(fuelGain), 65);
    EXPECT_EQ(model.getFlags(model.index(9, 0)), 7);

    EXPECT_EQ(model.getColour(fuelGain, ValueRole::BackgroundColour), std::nullopt);
    // Greyed cells have no background of their own until this colour is set, and other cells are
    // not affected by it.
    model.traits().greyedColour = ColourRgba{1, 2, 3};
    EXPECT_EQ(model.getColour(fuelGain, ValueRole::BackgroundColour), (ColourRgba{1, 2, 3}));
    EXPECT_EQ(model.getColour(oilGain, ValueRole::BackgroundColour), std::nullopt);

    const ModelIndex header(-1, 0);
    EXPECT_EQ(model.getHeaderValue(header, ValueRole::Text).toString(), "Sensor");
    EXPECT_EQ(model.getHeaderValue(header, ValueRole::SecondText).toString(), "SensorModel/name");
    // Row -1 makes getValue answer from the header. An unknown column has the id -1.
    EXPECT_EQ(model.getValue(header, ValueRole::ColumnId).toInt(), 7);
    EXPECT_EQ(model.getHeaderValue(ModelIndex(-1, 2), ValueRole::ColumnId).toInt(), -1);

    ModelEvents events(model);
    EXPECT_TRUE(model.setValue(oilGain, ValueRole::Value, 8));
    EXPECT_FALSE(model.setValue(fuelGain, ValueRole::Value, 8));
    // The name column has no setter, so it refuses. Neither failed write may be announced.
    EXPECT_FALSE(model.setValue(oil, ValueRole::Value, 8));
    EXPECT_THAT(events.take(), ElementsAre("changed 0/1"));
}

TEST(ModelAddTraits, EditsTheRowThatAnotherModelShows) {
    Sensors model;
    model.rows() = {{"Oil"}, {"Fuel"}, {"Fixed", 1, true}};
    Reversed view(model);
    const auto edit = [&](Model& asking, int row) {
        // The index belongs to the asking model and is mapped down before the factory sees it: row
        // 2 of the view is row 0 here.
        return model.createEditor(nullptr, &asking, asking.index(row, 1), {quor::Alignment::Right}, nullptr);
    };
    EXPECT_EQ(edit(view, 2), anEditor);
    EXPECT_EQ(model.traits().edited.index, ModelIndex(0, 1));
    EXPECT_EQ(model.traits().edited.alignment, quor::Alignment::Right);
    EXPECT_FALSE(model.traits().edited.addRow);
    EXPECT_EQ(edit(view, 0), nullptr);
    // Row 3 is just past the three rows, so the factory is asked with addRow set. Row 4 is beyond
    // that and gets no editor.
    EXPECT_EQ(edit(model, 3), anEditor);
    EXPECT_TRUE(model.traits().edited.addRow);
    EXPECT_EQ(edit(model, 4), nullptr);

    // Without keepsEditor the answer is false; once set, it decides.
    EXPECT_FALSE(model.finishEditor(anEditor, &view, view.index(2, 1), {}, nullptr));
    model.traits().keepsEditor = [](const wxWindow* editor) { return editor == anEditor; };
    EXPECT_TRUE(model.finishEditor(anEditor, &view, view.index(2, 1), {}, nullptr));
}

TEST(ModelAddTraits, SurvivesASetterThatEndsTheTable) {
    auto* model = new Sensors;
    model->rows() = {{"Oil"}};
    model->traits().columns[0].valueSetter = [&](Sensor&, const ModelIndex&, ValueRole, const Variant&) {
        // This destroys the model, its traits and the running lambda, so nothing captured may be
        // used after it. setValue must likewise return the result without touching its members.
        delete model;
        return true;
    };
    EXPECT_TRUE(model->setValue(ModelIndex(0, 0), ValueRole::Value, 1));
}
