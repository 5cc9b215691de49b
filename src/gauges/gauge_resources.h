#pragma once

#include <map>
#include <utility>
#include <vector>

#include "setup/model/setup_item.h"
#include "setup/store/setup_item_adaptor.h"

struct PageScaling;

// What gauges and pages need of their setup beside channels: the filters and colour maps of their inputs, the
// graphics, with the selectors that choose among them, the shared colour maps of fills, and the fonts. It
// travels in an item of a store, `resources`, into any setup that gets copies of them:
//
// - each graphic, shared colour map and font file as a copy of its item;
// - each selector as an item of TID_BITMAP_SEL with its channel, its sensor, its graphics and its inputs.

/// Adds what an item needs. `inputs` gets a group for each input, with a group for each stage, from the gauge
/// towards the source; and the same below it for each entry of a list, such as a line of a graph.
void storeGaugeResources(const quor::RCPtr<SetupItem>& user, SetupItemAdaptor inputs,
                         SetupItemAdaptor resources);

/// Gives it to copies. They use the channels, selectors and graphics that the setup has by the same names,
/// but fonts and shared colour maps only if they are the same. A display that knows no selectors gets none,
/// and one without vector fonts gets bitmap fonts. It belongs to the caller's undo step.
class GaugeResourceRestorer {
  public:
    /// Brings what the setup lacks.
    GaugeResourceRestorer(Setup& setup, SetupItemAdaptor resources);

    /// Gives the copy of an item stages of its own, under new names.
    void restore(const quor::RCPtr<SetupItem>& copy, const SetupItemAdaptor& inputs);

  private:
    using Item = quor::RCPtr<SetupItem>;

    void bringGraphics(const SetupItemAdaptor& place);
    void bringSelector(const SetupItemAdaptor& selector);
    void restoreInputs(const Item& owner, const SetupItemAdaptor& inputs);
    void restoreSensor(SetupItem& stage, const SetupItemAdaptor& element);
    void restoreFills(const SetupItem& copy);
    void restoreFonts(const Item& copy);
    Item import(const SetupItemAdaptor& copied, const quor::String& name);
    Item findGradient(const quor::String& name) const;
    Item gradientFor(const SetupItemAdaptor& copied);
    quor::String freeGradientName(const quor::String& name) const;

    Setup& setup;
    const SetupItemAdaptor resources;
    // What the setup has for the copied ones, by the names of those.
    std::map<quor::String, Item> selections, gradients;
    std::map<quor::String, SetupItemAdaptor> fonts; ///< the copied ones where the display draws none
};

/// Copies a graphic unless the setup has one of that name.
void bringGraphic(Setup& setup, const SetupItemAdaptor& graphic);

/// Both at once for copies that stand in another open setup already, each behind its original. The graphics
/// are scaled like the copies.
void copyGaugeResources(Setup& target,
                        const std::vector<std::pair<quor::RCPtr<SetupItem>, quor::RCPtr<SetupItem>>>& copies,
                        const PageScaling& scaling);
/// Scales the graphics among stored resources.
void scaleGaugeResources(const SetupItemAdaptor& resources, const PageScaling& scaling);
