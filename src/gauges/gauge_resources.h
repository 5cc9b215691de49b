#pragma once

#include <map>
#include <utility>
#include <vector>

#include "setup/model/setup_item.h"
#include "setup/store/setup_item_adaptor.h"

struct PageScaling;

// Besides channels, gauges and pages need resources of their setup: the stages of their inputs (filters and
// colour maps), graphics and their selectors, the shared colour maps of fills, and fonts. For copied gauges,
// items of a store hold them. `inputs` has the stages, and `resources` has the others:
//
// - each graphic, shared colour map and font file as a copy of its item;
// - each selector as an item of TID_BITMAP_SEL with its channel, its sensor, its graphics and its inputs.

/// Stores the resources of an item. `inputs` gets a group for each input, and in it a group for each stage,
/// from the gauge towards the source. For each entry of the item's list, such as a line of a graph, an item
/// with the same structure is added below `inputs`.
void storeGaugeResources(const quor::RCPtr<SetupItem>& user, SetupItemAdaptor inputs,
                         SetupItemAdaptor resources);

/// Gives copied gauges the stored resources. A copy uses the setup's channels, selectors and graphics with
/// the same names. Fonts and shared colour maps are reused only if they are the same. If the display doesn't
/// support selectors, none are added, and without support for vector fonts, the copies get bitmap fonts. All
/// changes belong to the caller's undo step.
class GaugeResourceRestorer {
  public:
    /// Adds the graphics, selectors and fonts that the setup lacks.
    GaugeResourceRestorer(Setup& setup, SetupItemAdaptor resources);

    /// Connects the copy of an item with its resources. The copy gets its own input stages, with new names.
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
    // For the name of each stored item, the setup's item that is used in its place.
    std::map<quor::String, Item> selections, gradients;
    std::map<quor::String, SetupItemAdaptor> fonts; ///< the stored items if the display has no vector fonts
};

/// Copies a graphic, unless the setup has one with this name.
void bringGraphic(Setup& setup, const SetupItemAdaptor& graphic);

/// Copies the resources of originals whose copies already are in another setup. Each pair is an original and
/// its copy. The graphics are scaled like the copies.
void copyGaugeResources(Setup& target,
                        const std::vector<std::pair<quor::RCPtr<SetupItem>, quor::RCPtr<SetupItem>>>& copies,
                        const PageScaling& scaling);
/// Scales the graphics in stored resources.
void scaleGaugeResources(const SetupItemAdaptor& resources, const PageScaling& scaling);
