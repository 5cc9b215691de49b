#pragma once

#include <cstdlib>
#include <string>

#include <gtest/gtest.h>

#include "framework/services/files.h"
#include "support/temporary_folder.h"

/// The base of tests in which ImageMagick makes files, and checks what they look like.
class ImageMagickTest : public testing::Test {
  protected:
    /// Runs ImageMagick's `convert` in the folder, and returns the bytes of the result. A format may stand
    /// before its name, as in "rgb:a".
    std::string convert(const std::string& arguments, const std::string& result) {
        const std::string command =
            "cd '" + folder.path.string() + "' && convert " + arguments + ' ' + result;
        EXPECT_EQ(std::system(command.c_str()), 0) << command;
        return quor::readFileBytes((folder.path / result.substr(result.find(':') + 1)).string());
    }

    const TemporaryFolder folder;
};
