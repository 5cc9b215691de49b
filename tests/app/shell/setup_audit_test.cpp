/*
 * Checks the audit of a setup, a web page with a Mermaid diagram of how data flow between its
 * items. The first test builds a small setup and compares the whole text of the graph with its
 * nodes, arrows and numbering. The second gives items awkward names and checks how they are
 * escaped, and where the page is to be stored.
 */
#include "app/shell/setup_audit.h"

#include <gmock/gmock.h>

#include "framework/base/paths.h"
#include "framework/services/files.h"
#include "framework/services/known_folders.h"
#include "setup/model/open_setup.h"
#include "setup/model/setup_undo_scope.h"
#include "support/temporary_folder.h"

namespace {

class Audits : public testing::Test, protected OpenSetup {
  protected:
    using Item = quor::RCPtr<SetupItem>;

    static Item add(const Item& parent, uint16_t tid, const char* name) {
        const Item item = parent->appendItem(tid);
        item->setUtf8(VID_NAME, name);
        return item;
    }

    // Keeps one undo step open while a test fills the setup. As a member it is destroyed before
    // the base class that holds the setup.
    const SetupUndoScope scope{*setup, "Fill"};
};

} // namespace

TEST_F(Audits, ShowWhereDataComeFromAndGo) {
    const Item pin = add(info, TID_AVERAGE, "Pin");
    const Item oil = add(info, TID_OUTPUT, "Oil");
    oil->setUtf8(VID_UNITS, "°C");
    // The arrow runs from the item referred to, so Pin leads to Oil. The second reference to Pin
    // gives a second, equal arrow.
    oil->setReference(1, pin);
    oil->setReference(64, pin);
    // This kind of reference is drawn the other way round, from Oil to the alarm.
    oil->setReference(RID_SENSOR, add(info, TID_ALARM, "Hot"));
    const Item state = add(info, TID_OUTPUT, "State");
    state->setUtf8(VID_UNITS, "unitless:");
    state->setReference(1, oil);
    // The group has no name, so its label is made from its parent and becomes "State:Group.0".
    state->appendItem(TID_GROUP)->setReference(1, pin);

    const Item page = info->appendItem(TID_SCREEN_PAGES);
    page->insertValueT<uint16_t>(VID_IDNUM, 7);
    add(page, TID_GAUGE, "Dial")->setReference(1, oil);
    // This gauge lies on no page, which the graph shows as screen -1.
    add(info, TID_GAUGE, "Loose")->setReference(1, state);

    // Nodes are numbered when they are first mentioned: Oil is 1, and Pin becomes 2 through the
    // reference from Oil, though its own line comes much later.
    EXPECT_EQ(auditGraph(*setup), R"graph(graph LR;
_1("Oil [°C]")
_2 --> _1
_2 --> _1
_3[/"ALARM: Hot"/]
_1 --> _3
_1 --> _4
_5("State")
_1 --> _5
_6["State:Group.0"]
_5 --> _6
_2 --> _6
_5 --> _7
_2["Pin"]
_4{{"Gauge: Dial - screen 7"}}
_7{{"Gauge: Loose - screen -1"}}
)graph");
}

TEST_F(Audits, NoNameIsTakenForMarkup) {
    const TemporaryFolder documents;
    quor::overrideKnownFolder(quor::ProgramFolder::Documents, quor::fromSystemPath(documents.path));
    // Special characters become their decimal codes between # and a semicolon, so the quote turns
    // into #34; and the line break into #10;. The characters # and ; are themselves escaped, or a
    // name could pass for a code.
    add(info, TID_OUTPUT, "\"]<script>&lt;#\n");
    add(info, TID_OUTPUT, "");
    // Mermaid knows "direction TB" as a statement of its own, so the space before TB is escaped as
    // well.
    add(info, TID_OUTPUT, "Wind direction TB");
    const quor::String path = auditPagePath(*setup);
    // The override applies to the whole process, so it is taken back as soon as the path is known.
    quor::overrideKnownFolder(quor::ProgramFolder::Documents, {});

    EXPECT_THAT(path.toUtf8(), testing::EndsWith("/Audit/audit.htm"));
    EXPECT_THAT(auditPage(*setup), testing::HasSubstr("The diagram needs a connection to the internet."));
    EXPECT_THAT(auditPage(*setup), testing::EndsWith("<pre class=\"mermaid\">\ngraph LR;\n"
                                                     "_1(\"#34;#93;#60;script#62;#38;lt#59;#35;#10;\")\n"
                                                     "_2(\" \")\n_3(\"Wind direction#32;TB\")\n"));
}
