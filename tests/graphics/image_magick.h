#pragma once

#include <cstdlib>
#include <string>

#include <gtest/gtest.h>

#include "framework/services/files.h"
#include "support/temporary_folder.h"

/// The base of tests in which ImageMagick makes files, and tells what they look like.
class ImageMagickTest : public testing::Test {
  protected:
    /// The bytes of what its `convert` makes in the folder. A format may stand before the name, as in
    /// "rgb:a".
    std::string convert(const std::string& arguments, const std::string& result) {
        const std::string command =
            "cd '" + folder.path.string() + "' && convert " + arguments + ' ' + result;
        EXPECT_EQ(std::system(command.c_str()), 0) << command;
        return quor::readFileBytes((folder.path / result.substr(result.find(':') + 1)).string());
    }

    const TemporaryFolder folder;
};
