#pragma once

#include <cstdint>
#include <memory>

class Setup;

/// Makes a package with one page of a setup and all that this page needs. The package also has
/// PAGE_ALL_SCREENS and the predefined items. It has no file yet.
std::shared_ptr<Setup> makeScreenPackage(const Setup& setup, uint16_t pageId);
