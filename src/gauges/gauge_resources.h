#pragma once

#include <map>
#include <utility>
#include <vector>

#include "setup/model/setup_item.h"
#include "setup/store/setup_item_adaptor.h"

struct PageScaling;

// Copied gauges are stored with the resources that they need: `inputs` holds the filters and colour maps of
// their inputs, `resources` holds graphics, selectors, shared colour maps and fonts.

/// Stores the resources of an item.
void storeGaugeResources(const quor::RCPtr<SetupItem>& user, SetupItemAdaptor inputs,
                         SetupItemAdaptor resources);

/// Gives copied gauges the stored resources. The setup's own channels and selectors with the same names take
/// precedence. The caller opens the undo step.
class GaugeResourceRestorer {
  public:
    /// Adds the graphics, selectors and fonts that the setup lacks.
    GaugeResourceRestorer(Setup& setup, SetupItemAdaptor resources);

    /// Connects the copy of an item with its resources.
    void restore(const quor::RCPtr<SetupItem>& copy, const SetupItemAdaptor& inputs);

  private:
    using Item = quor::RCPtr<SetupItem>;

    void bringGraphics(const SetupItemAdaptor& place);
    void bringSelector(const SetupItemAdaptor& selector);
    void restoreInputs(const Item& owner, const SetupItemAdaptor& inputs);
    void restoreSensor(SetupItem& stage, const SetupItemAdaptor& element);
    void restoreGraphics(const SetupItem& copy);
    void restoreFills(const SetupItem& copy);
    void restoreFonts(const Item& copy);
    Item import(const SetupItemAdaptor& copied, const quor::String& name);
    Item findGradient(const quor::String& name) const;
    Item gradientFor(const SetupItemAdaptor& copied);

    Setup& setup;
    const SetupItemAdaptor resources;
    // The setup's items, by the names of the stored ones.
    std::map<quor::String, Item> selections, gradients, graphics;
    std::map<quor::String, SetupItemAdaptor> fonts; ///< the stored items if the display has no vector fonts
};

/// Returns the setup's graphic with the same name and picture. If there is none, adds a copy, which gets
/// another name where the setup has another picture of that name.
quor::RCPtr<SetupItem> bringGraphic(Setup& setup, const SetupItemAdaptor& graphic);

/// Gives copies in another setup the resources of their originals. Each pair is an original and its copy. The
/// graphics are scaled.
void copyGaugeResources(Setup& target,
                        const std::vector<std::pair<quor::RCPtr<SetupItem>, quor::RCPtr<SetupItem>>>& copies,
                        const PageScaling& scaling);
/// Scales the graphics in stored resources.
void scaleGaugeResources(const SetupItemAdaptor& resources, const PageScaling& scaling);
