#pragma once

#include <cstdint>
#include <memory>

class Setup;

/// Takes from a setup all that one of its pages doesn't need: other pages, fonts, font tables, the logger's
/// data, channels, sensors, inputs and graphics, each in an undo step of its own. What is predefined stays,
/// and so does PAGE_ALL_SCREENS. The setup isn't checked any more from then on.
void reduceToScreen(Setup& setup, uint16_t pageId);

/// A package with one page of a setup, and without a file. The setup stays as it is.
std::shared_ptr<Setup> makeScreenPackage(const Setup& setup, uint16_t pageId);
