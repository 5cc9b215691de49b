/*
 * Types into and clicks on a field for CAN identifiers, then checks its value, its text and the
 * values it tells. An identifier is held in 32 bits, where 0x20000000 marks an extended one and
 * further flags may be set beside the number. The fixture builds a fresh field for each case and
 * records what valueChanged tells. Values set by the program are not told, so the record holds the
 * user's changes.
 */
#include "widgets/inputs/can_id_edit.h"

#include "framework/models/settings.h"
#include "support/window_test.h"
#include "widgets/buttons/button.h"
#include "widgets/inputs/text_edit.h"
#include "widgets/windows/settings_changed_event.h"

namespace {

using quor::CanId;
using quor::CanIdFormat;
using quor::String;

class CanIdEdits : public WindowTest {
  protected:
    // Destroys the frame's former children, so pointers from an earlier call are no longer valid,
    // and begins a new record.
    qwx::CanIdEdit* make(uint32_t bits, CanIdFormat format = CanIdFormat::Hexadecimal) {
        frame->DestroyChildren();
        values.clear();
        auto* edit = new qwx::CanIdEdit(frame, CanId(bits), format);
        edit->valueChanged.connect(edit, [this](CanId id) { values.push_back(id.bits()); });
        settle();
        return edit;
    }
    template <class Window>
    static Window& part(qwx::CanIdEdit* edit, int index) {
        // The children are found by their order: text, kind button, clear button. The cast to a
        // reference throws if another type stands there.
        return dynamic_cast<Window&>(*edit->GetChildren()[index]);
    }
    static qwx::TextEdit& text(qwx::CanIdEdit* edit) { return part<qwx::TextEdit>(edit, 0); }
    static qwx::Button& kind(qwx::CanIdEdit* edit) { return part<qwx::Button>(edit, 1); }

    // Selects the old text so that typing replaces it. With an empty string nothing is typed, and
    // Return meets the text as it was.
    void enter(qwx::CanIdEdit* edit, const char* typed) {
        text(edit).SetFocus();
        edit->selectAll();
        type(typed);
        press(WXK_RETURN);
    }

    std::vector<uint32_t> values;
};

TEST_F(CanIdEdits, RememberTheExtendedIdentifier) {
    // Each row lists the values after successive clicks. A standard identifier keeps the lowest 11
    // bits, so 0x20012345 becomes 0x345, but the next click brings back the whole 0x12345. The
    // other flags stay set throughout.
    const struct {
        uint32_t first;
        std::vector<uint32_t> toggled;
    } cases[] = {
        {0x123, {0x20000123, 0x123, 0x20000123}},
        {0x20012345, {0x345, 0x20012345}},
        {0x60012345, {0x40000345, 0x60012345}}, // has the flag of a remote request
        {0x80000123, {0xA0000123, 0x80000123}},
    };
    for (const auto& [first, toggled] : cases) {
        auto* edit = make(first);
        for (size_t i = 0; i < toggled.size(); ++i) click(kind(edit));
        EXPECT_EQ(values, toggled);
    }
}

TEST_F(CanIdEdits, LeaveTheKeyboardInTheirText) {
    auto* edit = make(0x123);
    auto* const next = new qwx::TextEdit(frame);
    settle();
    click(text(edit));
    edit->selectAll();
    type("360");
    // The typed 360 has not been confirmed yet, so the click has to take it over before it changes
    // the kind.
    click(kind(edit));
    EXPECT_EQ(edit->value(), CanId::extended(0x360));
    EXPECT_TRUE(text(edit).HasFocus());
    // Tab goes from the text straight to the next field and passes over the kind button.
    press(WXK_TAB);
    settle();
    EXPECT_TRUE(next->HasFocus());
}

TEST_F(CanIdEdits, ReadWhatIsTypedInTheirFormat) {
    const struct {
        // The kind before matters too: 0x123 was extended by choice, so a typed 1 stays extended.
        uint32_t before;
        // Register holds a standard identifier 5 bits up and an extended one 3 bits up: 0x2480 >>
        // 5 is 0x124, and 0x10000 >> 3 is 0x2000. In Decimal, a prefix or a letter still makes the
        // text hexadecimal, so 7E8 is shown as 2024.
        CanIdFormat format;
        const char* typed;
        const char* shown;
        // A number has to fit into 29 bits once the highest bit is dropped: 98FEF100 leaves
        // 0x18FEF100, while 28FEF100 is too large and the former value returns.
        uint32_t after;
    } cases[] = {
        {0x123, CanIdFormat::Hexadecimal, "7ff", "0x7FF", 0x7FF},
        {0x123, CanIdFormat::Hexadecimal, "0x800", "0x00000800", 0x20000800},
        {0x20000123, CanIdFormat::Hexadecimal, "1", "0x00000001", 0x20000001},
        // 0x3600 was extended only because of its size.
        {0x20003600, CanIdFormat::Hexadecimal, "360", "0x360", 0x360},
        // Eight digits mean an extended identifier.
        {0x123, CanIdFormat::Hexadecimal, "0x00000360", "0x00000360", 0x20000360},
        {0x20000864, CanIdFormat::Decimal, "864", "864", 0x360},
        {0x40000123, CanIdFormat::Hexadecimal, "1", "0x001", 0x40000001},
        {0x123, CanIdFormat::Hexadecimal, "", "0x123", 0x123},
        {0x123, CanIdFormat::Hexadecimal, "id", "0x123", 0x123},
        {0x123, CanIdFormat::Hexadecimal, " 100h ", "0x100", 0x100},
        // Databases set the highest bit.
        {0x123, CanIdFormat::Hexadecimal, "98FEF100", "0x18FEF100", 0x38FEF100},
        {0x123, CanIdFormat::Hexadecimal, "28FEF100", "0x123", 0x123},
        {0x123, CanIdFormat::Hexadecimal, "+100", "0x123", 0x123},
        {0x123, CanIdFormat::Hexadecimal, "-1", "0x123", 0x123},
        {0x123, CanIdFormat::Hexadecimal, "7F 0", "0x123", 0x123},
        {0x123, CanIdFormat::Hexadecimal, "0x7FFx", "0x123", 0x123},
        {0x123, CanIdFormat::Decimal, "+100", "291", 0x123},
        {0x123, CanIdFormat::Decimal, "12 5", "291", 0x123},
        {0x123, CanIdFormat::Decimal, "2047", "2047", 0x7FF},
        {0x123, CanIdFormat::Decimal, "0x7f0", "2032", 0x7F0},
        {0x123, CanIdFormat::Decimal, "7E8", "2024", 0x7E8},
        {0x123, CanIdFormat::Register, "2480", "0x2480", 0x124},
        {0x123, CanIdFormat::Register, "10000", "0x00010000", 0x20002000},
    };
    for (const auto& [before, format, typed, shown, after] : cases) {
        auto* edit = make(before, format);
        enter(edit, typed);
        EXPECT_EQ(text(edit).text(), shown) << typed;
        EXPECT_EQ(edit->value().bits(), after) << typed;
        // A changed value is told exactly once, and an unchanged one not at all, even if the text
        // was rewritten.
        EXPECT_EQ(values.size(), before == after ? 0u : 1u) << typed;
    }
}

TEST_F(CanIdEdits, HoldOnlyWhatIsAllowed) {
    auto* edit = make(0x20012345);
    auto& clear = part<qwx::Button>(edit, 2);
    EXPECT_FALSE(clear.IsShown());
    // Without allowNone, none turns into the default identifier.
    edit->setValue(CanId::none());
    EXPECT_EQ(edit->value(), CanId());

    edit->allowNone();
    edit->setValue(CanId(0x20012345));
    settle();
    click(clear);
    EXPECT_EQ(text(edit).text(), "");
    EXPECT_EQ(String(kind(edit).GetLabel()), " - ");
    // From none, the kind button leads to the extended identifier 0.
    click(kind(edit));
    EXPECT_EQ(values, std::vector<uint32_t>({~0u, CanId::extendedFlag}));

    edit->setValue(CanId(0x20012345));
    // Cuts the present value to 11 bits at once. Later, 800 is refused, as it would need an
    // extended identifier.
    edit->disallowExtended();
    EXPECT_EQ(edit->value(), CanId(0x345));
    enter(edit, "800");
    EXPECT_EQ(edit->value(), CanId(0x345));
}

TEST_F(CanIdEdits, ChangeManyToTheIdentifierOfTheFirst) {
    auto* edit = make(0x123);
    edit->allowNone();
    edit->setMultiple();
    enter(edit, "");
    EXPECT_TRUE(values.empty());
    // This is the value the field already had, but it must be told because the others may differ.
    enter(edit, "123");
    EXPECT_EQ(values, std::vector<uint32_t>({0x123}));
}

TEST_F(CanIdEdits, KeepTheirHandsOffIdentifiersThatDiffer) {
    auto* edit = make(0x20000123);
    edit->setMultiple();
    settle();
    click(kind(edit));
    EXPECT_TRUE(values.empty());
    // 0x300 becomes standard although the first identifier was extended. From here on the field
    // holds one value, and the kind button works again.
    enter(edit, "300");
    EXPECT_EQ(values, std::vector<uint32_t>({0x300}));
    click(kind(edit));
    EXPECT_EQ(edit->value(), CanId::extended(0x300));
}

TEST_F(CanIdEdits, FollowTheUsersSetting) {
    auto* edit = make(0x123, CanIdFormat::Register);
    qwx::SettingsChangedEvent event;
    // Without a stored setting the format given at construction stays: 0x123 << 5 is 0x2460.
    qwx::broadcastEvent(*frame, event);
    EXPECT_EQ(text(edit).text(), "0x2460");
    quor::appSettings().setValue("app/hex_can_ids", false);
    qwx::broadcastEvent(*frame, event);
    EXPECT_EQ(text(edit).text(), "291");
    // The settings are shared by the application, so the key is removed for later tests.
    quor::appSettings().removeValue("app/hex_can_ids");
}

} // namespace
