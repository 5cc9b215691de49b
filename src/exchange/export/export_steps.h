#pragma once

#include "exchange/export/export_setup.h"
#include "setup/store/session.h"
#include "setup/store/setup_item_adaptor.h"

struct DisplayTypeInfo;

/// The state of an export. Its steps change a copy of the setup's store, and can read the setup itself.
struct SetupExport {
    SetupExport(Setup& setup, const ExportSetupOptions& options, const ExportReport& report);

    Setup& setup;
    const DisplayTypeInfo& display;
    const ExportSetupOptions& options;
    const ExportReport& report;

    Velmora5::Session store;
    SetupItemAdaptor contents; ///< the store's item with the pages and channels
    ExportedSetup result;
};

// The steps, grouped by files. `exportSteps` defines their order. Each throws a quor::Exception if it fails.

// export_cleaning.cpp

void dropDisabledPages(SetupExport& work);
/// Removes images that no gauge, graphic selector or channel uses.
void dropUnusedImages(SetupExport& work);
/// Removes disabled channels, and the gauges that only serve them.
void dropDisabledChannels(SetupExport& work);
/// Merges equal filters and conversions, and removes automatic items that nothing needs.
void optimizeSetup(SetupExport& work);

// export_features.cpp

void listFeatures(SetupExport& work);

// export_tolerances.cpp

/// Rewrites logic channels so that conditions which have lost their input are never true.
void dropLostConditions(SetupExport& work);
/// Replaces conditions that have a tolerance by plain ones, as no firmware supports tolerances.
void rewriteTolerances(SetupExport& work);

// export_gauges.cpp

/// Makes warning lamps read their input instead of the colour that a colour map gives it, unless they show
/// colours.
void lightLampsByTheirInputs(SetupExport& work);
/// Turns gauges that show a channel's name or units into text gauges.
void fixPlaceholderTexts(SetupExport& work);
/// Turns the angles and the pictures of needles and arcs, so that the display needn't turn them.
void turnNeedles(SetupExport& work);
/// Replaces round tachos by a needle over a picture of the face, if the display supports needles.
void replaceRoundTachos(SetupExport& work);

// export_can.cpp

void insertCanMasks(SetupExport& work);
/// Checks the CRCs of all messages that are sent, and replaces references to presets by the presets' values.
void resolveCrcs(SetupExport& work);

// export_logger.cpp

/// Makes the schedule of the display's logger, and on request the logger's own setup.
void buildRecordTable(SetupExport& work);
/// Returns the logger's own setup as a store file. Needs the root of the exported store.
std::string buildLoggerSetup(Velmora5::ItemHandle exportedRoot);

// export_graphics.cpp

void checkFontUsage(SetupExport& work);
void buildFontTables(SetupExport& work);
/// Converts opaque pictures to 16-bit pixels, unless the display has 32-bit pixels.
void convertPictures(SetupExport& work);
