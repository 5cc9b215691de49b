#pragma once

#include <cstdint>
#include <memory>

class Setup;

/// A package with one page of a setup and all that this needs, and without a file. Beside it stay
/// PAGE_ALL_SCREENS and what is predefined. The setup stays as it is.
std::shared_ptr<Setup> makeScreenPackage(const Setup& setup, uint16_t pageId);
