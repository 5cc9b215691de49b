#include <gtest/gtest.h>

#include "app/plug_ins.h"
#include "exchange/command_line/test_setup.h"
#include "framework/base/paths.h"
#include "setup/displaytypes/display_type_table.h"
#include "setup/model/setup.h"
#include "setup/model/setup_check_model.h"
#include "support/temporary_folder.h"

TEST(TestSetups, OpenUnmodifiedAndWithoutErrors) {
    plugIntoSetups();
    const TemporaryFolder folder;
    for (const uint16_t type : selectableDisplayTypes()) {
        SCOPED_TRACE(setupExtension(type));
        const quor::String path = quor::fromSystemPath(folder.path / "test.") + setupExtension(type);
        createTestSetup(type)->saveAs(path);
        const auto setup = ::Setup::openShared(path);
        EXPECT_FALSE(setup->isModified());
        for (const auto& message : setup->getSetupCheck().rows())
            EXPECT_TRUE(message->severity != SetupCheckSeverity::Error && !message->fixed)
                << message->message;
    }
}
