/*
 * Checks the arithmetic of curves and scalings against fixed numbers, numpy and Python's csv
 * module, and the list models of the conversion editors against plain lists. The Python scripts
 * print inputs beside expected results, and the C++ side reads them from a stream in the same
 * order. The list tests share a fixture, convert its channel first and only then hand it to a
 * model. Its random editor keeps the expected listing for each undo position it reaches, so a
 * wrong edit, undo or redo shows as a difference. Fixed seeds make a failure repeatable.
 */
#include <random>

#include <gmock/gmock.h>

#include "features/channels/editor/bit_string_model.h"
#include "features/channels/editor/calculate_scalar_dialog.h"
#include "features/channels/editor/case_channel_model.h"
#include "features/channels/editor/channel_conversion.h"
#include "features/channels/editor/conversion_chart.h"
#include "framework/base/exception.h"
#include "framework/base/shortest_text.h"
#include "logdata/python_output.h"
#include "setup/channels/setup_channel.h"
#include "setup/model/item_references.h"
#include "setup/model/run_as_step.h"
#include "setup/pickers/channel_input_sources.h"
#include "support/edit_checks.h"
#include "support/new_setup.h"
#include "support/ui_thread.h"

namespace {

// The points go straight into the table, so updateRanges() has to come after the last of them.
FunctionTable tableOf(const std::vector<std::pair<double, double>>& points) {
    FunctionTable table;
    for (const auto& [raw, real] : points) table.points.push_back({raw, real});
    table.updateRanges();
    return table;
}

quor::ModelSelection rowsAt(const std::vector<int>& rows) {
    quor::ModelSelection selection;
    for (const int row : rows) selection.add({row, -1});
    return selection;
}

/// The texts of the first one or two columns of each row.
using Listed = std::vector<std::pair<std::string, std::string>>;

// Leaves out the last emptyRows rows, such as the one past the entries in BitStringModel, where a
// new entry is begun.
Listed listOf(const quor::Model& model, int emptyRows = 0) {
    Listed rows;
    for (int row = 0; row < model.rowCount() - emptyRows; ++row)
        rows.emplace_back(model.getText({row, 0}).toUtf8(),
                          model.columnCount() > 1 ? model.getText({row, 1}).toUtf8() : "");
    return rows;
}

// Members are initialised before the constructor body runs, so Mode is added first, and inputs is
// ready when the body fills it with A to D.
class ConversionLists : public UiThread, protected NewSetup {
  protected:
    ConversionLists() {
        for (const char* name : {"A", "B", "C", "D"}) inputs.push_back(&add(ChannelKind::Scalar, name));
    }

    // Gives 0 to count - 1. The count must not be 0, because the remainder would be undefined.
    size_t below(size_t count) { return random() % count; }

    /// Edits the model and an equal list at random, by `edit` or by erasing and moving rows, and uses undo
    /// and redo.
    void editAtRandom(quor::Model& model, int emptyRows, bool canMove,
                      const std::function<void(Listed&)>& edit) {
        // Maps an undo position to the listing expected there. An edit may add one undo step at
        // most: a second would leave a position without a listing, and at() would throw on
        // reaching it.
        std::map<unsigned, Listed> states{{history.position(), listOf(model, emptyRows)}};
        for (int round = 0; round < 300; ++round) {
            Listed expected = states.at(history.position());
            // An empty list can only be edited, as it has no row to erase or move and below(0) is
            // not allowed.
            const size_t choice = expected.empty() ? 0 : below(8);
            const size_t row = expected.empty() ? 0 : below(expected.size());
            if (choice == 5) {
                // The greater row comes first, so that erasing it from the expected list does not
                // shift the other: row 3 erases 3 and then 1. The gap between them tests a
                // selection that is not contiguous.
                std::vector<int> rows{int(row)};
                if (row >= 2) rows.push_back(int(row) - 2);
                model.eraseSelection(rowsAt(rows));
                for (const int each : rows) expected.erase(expected.begin() + each);
            } else if (choice == 6 && canMove) {
                const int other = int(row) + (below(2) ? 1 : -1);
                // A move past either end must be refused and leave the list as it was.
                const bool exists = other >= 0 && other < std::ssize(expected);
                EXPECT_EQ(model.moveSelection(rowsAt({int(row)}), other - int(row)), exists);
                if (exists) std::swap(expected[row], expected[size_t(other)]);
            } else if (choice == 7) {
                // Goes back two steps, but not to before the first listing: with a start at 10,
                // position 13 goes to 11 and position 11 to 10. The redo then goes one step
                // forward, so later edits also begin in the middle of the history.
                history.moveTo(std::max(states.begin()->first, history.position() - 2));
                EXPECT_EQ(listOf(model, emptyRows), states.at(history.position()));
                history.redo();
                expected = states.at(history.position());
            } else {
                edit(expected);
            }
            // A failed ASSERT returns from this function only, which therefore has to be void.
            ASSERT_EQ(listOf(model, emptyRows), expected) << round;
            // An edit after an undo replaces what was at this position, so the listing is
            // overwritten.
            states[history.position()] = expected;
        }
        EXPECT_TRUE(reopensUnmodified(*setup));
    }

    UnifiedChannel& channel = add(ChannelKind::Scalar, "Mode");
    std::vector<UnifiedChannel*> inputs;
    std::mt19937 random{43};
};

} // namespace

TEST(ConversionCurves, SpreadThePointsOfATableEvenly) {
    FunctionTable table = tableOf({{0, 5}, {10, 7}, {20, 1}});
    const FunctionTableCurve curve(table);
    // Points lie at positions 0, 1 and 2 whatever their inputs, so 5 is halfway to 10 and gets
    // 0.5. Past the ends, a position is worth 2 of input here: 24 lies 4 beyond 20 and gets 2 + 4
    // / 2 = 4.
    for (const auto& [input, position] : {std::pair(5.0, 0.5), {20, 2}, {24, 4}, {-4, -2}, {0, 0}}) {
        EXPECT_DOUBLE_EQ(curve.positionOf(input), position);
        EXPECT_DOUBLE_EQ(curve.inputAt(position), input);
    }
    // Without interpolation the nearest point gives the output, and a half goes to the upper one.
    // Positions past the ends take the output of the end point.
    table.interpolate = false;
    for (const auto& [position, output] : {std::pair(0.49, 5.0), {0.5, 7}, {-0.7, 5}, {9, 1}})
        EXPECT_EQ(FunctionTableCurve(table).outputAt(position), output);
    // Both inputs are 3, so their range is 0 and gives no scale. One of input then counts as one
    // position: 1 + (5 - 3) = 3.
    EXPECT_EQ(FunctionTableCurve(tableOf({{3, 1}, {3, 2}})).positionOf(5), 3);
    EXPECT_EQ(FunctionTableCurve({}).inputAt(1), 1);
}

TEST(ConversionCurves, AgreeWithNumpyInBothDirections) {
    // Sums of random steps ascend in both columns, which numpy.interp needs for its second
    // argument, here once raw and once real. The samples also reach past the ends, where numpy
    // holds the end value.
    auto output = pythonOutput(R"(
import numpy
random = numpy.random.default_rng(43)
raw, real = numpy.cumsum(random.random(20)) - 4, numpy.cumsum(random.random(20)) * 30
for point in zip(raw, real): print(*point)
for x, y in zip(random.uniform(-6, 9, 200), random.uniform(-20, 400, 200)):
    print(x, numpy.interp(x, raw, real), y, numpy.interp(y, real, raw))
)");
    // Must be the number of points that the script prints, or samples would be read as points.
    std::vector<std::pair<double, double>> points(20);
    for (auto& [raw, real] : points) output >> raw >> real;
    const FunctionTable table = tableOf(points);
    const FunctionTableCurve curve(table);
    int count = 0;
    for (double x, forward, y, backward; output >> x >> forward >> y >> backward; ++count) {
        EXPECT_NEAR(curve.outputAt(curve.positionOf(x)), forward, 1e-9);
        EXPECT_NEAR(table.reverseLookup(y).toDouble(), backward, 1e-9);
    }
    // The loop ends at the first failed read, so without this count a script that printed too
    // little would pass.
    EXPECT_EQ(count, 200);
}

TEST(ConversionCurves, GoThroughTwoPointsAsNumpyFitsThem) {
    // A line of degree 1 through two points is exact, and polyfit gives the slope before the
    // offset. For a reciprocal it is fitted over 1 / x.
    auto output = pythonOutput(R"(
import numpy
random = numpy.random.default_rng(43)
for reciprocal in [0, 1] * 50:
    x, y = random.uniform(-50, 50, 2), random.uniform(-500, 500, 2)
    print(reciprocal, x[0], y[0], x[1], y[1], *numpy.polyfit(1 / x if reciprocal else x, y, 1))
)");
    ChannelScaling form;
    ScalingPoint first{}, second{};
    int count = 0;
    for (double multiplier, offset; output >> form.isReciprocal >> first.input >> first.output >>
                                    second.input >> second.output >> multiplier >> offset;
         ++count) {
        EXPECT_NEAR(scalingThrough(form, first, second).multiplier, multiplier, std::abs(multiplier) * 1e-9);
        EXPECT_NEAR(scalingThrough(form, first, second).offset, offset, std::abs(offset) * 1e-9);
    }
    EXPECT_EQ(count, 100);
    EXPECT_EQ(scalingThrough({}, {1, 2}, {1, 3}).multiplier, 0);
    EXPECT_EQ(scalingThrough({}, {1, 2}, {4, 2}).multiplier, 0);
    // The failed read at the end leaves form as the last printed row set it, and that row is a
    // reciprocal because the list alternates 0 and 1.
    EXPECT_EQ(scalingThrough(form, {2, 2}, {0, 3}).multiplier, 0); // a reciprocal has no value at 0
}

TEST(ConversionCurves, PassThroughPythonsCsvExactly) {
    const FunctionTable table =
        tableOf({{-1e300, 0.1 + 0.2}, {-2.5, 1.0 / 3}, {5e-300, -4294967295.5}, {123456789012345, 1e22}});
    // The script reads tabs but writes commas, and writes floats its own way, such as 1e+22, so
    // fromText() has to take both forms and still arrive at the same doubles. The first row is a
    // heading and is passed on unchanged.
    const auto output = pythonOutput("import csv, io, sys\nrows = list(csv.reader(io.StringIO('''" +
                                     table.toText().toUtf8() + R"('''), 'excel-tab'))
points = [[float(field) for field in row] for row in rows[1:]]
assert points == [[-1e300, 0.1 + 0.2], [-2.5, 1 / 3], [5e-300, -4294967295.5], [123456789012345, 1e22]]
csv.writer(sys.stdout).writerows(rows[:1] + points)
)");
    EXPECT_EQ(FunctionTable::fromText(output.str()).toText(), table.toText());
}

TEST_F(ConversionLists, OfTextsAreTriedFromTheGreatestValueDown) {
    convertChannel(channel, ScalingKind::Text);
    const BitStringItem sensor(channel.sensorItem());
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { sensor.appendEntry("Low", 4); }));
    sensor.appendEntry("High", 8);
    // Low was the only entry until the greater value 8 came and moved it to 2. Appending keeps
    // this order itself, so prioritize() finds nothing to change.
    EXPECT_EQ(sensor.entries()[0].priority(), 2);
    EXPECT_TRUE(changesNothing(*setup, [&] { sensor.prioritize(); }));

    // The sensor no longer stores whether it has values or masks. A new entry without a priority still leaves
    // it values.
    runAsStep(*setup, "Old", [&] { sensor.item()->deleteValue(VID_KEY_ID); });
    sensor.append();
    EXPECT_TRUE(sensor.matchOnValue());

    BitStringItem imported = sensor.entries()[0];
    runAsStep(*setup, "Import", [&] { imported.item()->insertValueT<uint64_t>(VID_BITMASK_64, 1ULL << 40); });
    EXPECT_EQ(imported.value(), 1ULL << 40);
    // The new value has to replace the 64-bit one just inserted, or the lookup of 9 would not find
    // Low.
    imported.setValue(9);
    EXPECT_EQ(*channel.setupChannel()->scaling().bitStrings->find(9), "Low");
    EXPECT_FALSE(BitStringItem().appendEntry("None", 1).item());

    BitStringModel model(BitStringModel::Form::Simple);
    model.setSensor(sensor.item());
    // With all 64 bits set, the list shows the signed -1, while the lookup takes the same bits as
    // unsigned.
    imported.setValue(uint64_t(-1));
    EXPECT_EQ(model.getText({0, 0}), "-1");
    EXPECT_EQ(*channel.setupChannel()->scaling().bitStrings->find(uint64_t(-1)), "Low");
}

TEST_F(ConversionLists, OfTextsFollowRandomEdits) {
    convertChannel(channel, ScalingKind::Text);
    BitStringModel model(BitStringModel::Form::Simple);
    model.setSensor(channel.sensorItem());
    editAtRandom(model, 1, true, [&](Listed& rows) {
        // The row past the last entry may be chosen too. Writing to it makes an entry with value 0
        // and no text, of which the edit then sets one.
        const size_t row = below(rows.size() + 1);
        const auto number = uint32_t(below(1000));
        if (row == rows.size()) rows.emplace_back("0", "");
        if (below(2)) {
            model.rowAt({int(row), 0}).setValue(number);
            rows[row].first = std::to_string(number);
        } else {
            model.rowAt({int(row), 0}).setText(rows[row].second = "Text " + std::to_string(number));
        }
        EXPECT_TRUE(model.sensor().canSimplify());
    });
}

TEST_F(ConversionLists, OfCasesFollowRandomEdits) {
    convertChannel(channel, ScalingKind::Case);
    CaseChannelModel model;
    model.setChannel(channel.item());
    editAtRandom(model, 0, true, [&](Listed& rows) {
        // At least half of the edits go to the end, so that the list grows although rows are also
        // erased.
        const size_t row = below(2) ? rows.size() : below(rows.size() + 1);
        UnifiedChannel* const input = inputs[below(inputs.size())];
        if (row == rows.size()) {
            // An empty result means that the list is full. Otherwise the new case has its row
            // number as output, so the third row shows 2.
            if (!model.addInputs({input->item()}).empty())
                rows.emplace_back(input->name().toUtf8(), std::to_string(row));
        } else if (below(2)) {
            const bool isCleared = below(3) == 0;
            model.setInput(*model.items()[row], isCleared ? nullptr : input->item());
            rows[row].first = isCleared ? "" : input->name().toUtf8();
        } else {
            const size_t value = below(99);
            model.setOutput(*model.items()[row], double(value));
            rows[row].second = std::to_string(value);
        }
    });
}

TEST_F(ConversionLists, OfInputsFollowRandomEdits) {
    convertChannel(channel, ScalingKind::OnChange);
    ChannelInputSourcesModel model;
    model.setChannel(&channel);
    editAtRandom(model, 0, false, [&](Listed& rows) {
        UnifiedChannel* const input = inputs[below(inputs.size())];
        model.appendInputs({input});
        // At 63 rows the call must leave the list alone. Moves are off, so six of eight choices
        // add a row and the list tends to reach this limit.
        if (rows.size() < 63) rows.emplace_back(input->name().toUtf8(), "");
    });
}

TEST_F(ConversionLists, OfCasesEndAt63AndRefuseCircles) {
    convertChannel(channel, ScalingKind::Case);
    // B now reads Mode, so B as a case of Mode would close a circle. The exception must also keep
    // A out, though A alone would be allowed.
    channels.setPrimarySource(*inputs[1], &channel);
    CaseChannelModel model;
    model.setChannel(channel.item());
    EXPECT_THROW(model.addInputs({inputs[0]->item(), inputs[1]->item()}), quor::Exception);
    EXPECT_EQ(model.rowCount(), 0);
    // The same input may fill many cases, and each case takes a reference of its own.
    EXPECT_EQ(model.addInputs(SetupItems(70, inputs[0]->item())).size(), 63U);
    EXPECT_EQ(getReferenceNumbers(*channel.item()).size(), 63U);
}
