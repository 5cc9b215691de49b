/*
 * Checks that a combo box bound to values tells a value only when it really changes, and that the
 * box for an enumeration takes its items and its first value from EnumTraits.
 */
#include "widgets/inputs/data_bound_combo_box.h"

#include "support/window_test.h"

namespace {

enum class Answer { No, Yes, Default };

} // namespace

template <>
const quor::EnumTraits<Answer>& quor::EnumTraits<Answer>::instance() {
    static const EnumTraits traits(Answer::Default,
                                   {{Answer::Default, "Default"}, {Answer::Yes, "Yes"}, {Answer::No, "No"}});
    return traits;
}

namespace {

using quor::String;

class DataBoundComboBoxes : public WindowTest {};

TEST_F(DataBoundComboBoxes, TellEachChosenValueOnce) {
    auto* box = new qwx::DataBoundComboBox<bool>(frame);
    box->appendItems({{"Off", false}, {"On", true}});
    std::vector<bool> chosen;
    box->valueChanged.connect(box, [&](bool value) { chosen.push_back(value); });
    EXPECT_EQ(box->value(), std::nullopt);
    EXPECT_TRUE(box->selectValue(true));
    // Selecting the same value again succeeds, but adds nothing to chosen.
    EXPECT_TRUE(box->selectValue(true));
    EXPECT_EQ(String(box->GetValue()), "On");
    settle();
    box->SetFocus();
    press(WXK_UP);
    EXPECT_EQ(chosen, std::vector<bool>({true, false}));

    // The box goes away while it tells its new index, so true must not follow as a third value.
    box->indexSignal.connect(box, [&] { box->Destroy(); });
    box->setSelection(1);
    EXPECT_EQ(chosen.size(), 2u);
}

TEST_F(DataBoundComboBoxes, ListAnEnumerationByName) {
    auto* box = new qwx::EnumComboBox<Answer>(frame);
    // Sorted by name: the enumerators run No, Yes, Default, and the traits Default, Yes, No.
    EXPECT_EQ(String(wxJoin(box->GetStrings(), ' ')), "Default No Yes");
    EXPECT_EQ(box->value(), Answer::Default);
}

} // namespace
