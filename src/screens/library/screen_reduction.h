#pragma once

#include <cstdint>
#include <memory>

class Setup;

/// Makes a package with one page of a setup and all that this page needs. It also has PAGE_ALL_SCREENS and
/// the predefined items. The package has no file yet. The setup isn't changed.
std::shared_ptr<Setup> makeScreenPackage(const Setup& setup, uint16_t pageId);
