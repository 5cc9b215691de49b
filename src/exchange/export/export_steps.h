#pragma once

#include "exchange/export/export_setup.h"
#include "setup/store/session.h"
#include "setup/store/setup_item_adaptor.h"

struct DisplayTypeInfo;

/// An export under way. Its steps change a copy of the setup's store, and may ask the setup itself.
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

// The steps, in their order. Each throws a quor::Exception for a setup that no display could run.

// export_cleaning.cpp

void dropDisabledPages(SetupExport& work);
/// Those without a user in a gauge, a graphic selector or a channel.
void dropUnusedImages(SetupExport& work);
/// With the gauges that only monitor them, or would raise their events.
void dropDisabledChannels(SetupExport& work);
/// Merges equal automatic channels, then drops the automatic items that nothing needs, and dead references.
void optimizeSetup(SetupExport& work);

// export_features.cpp

void listFeatures(SetupExport& work);

// export_tolerances.cpp

/// Leaves out the conditions of logic channels that have lost their input. They never hold, and the others
/// say the same without them.
void dropLostConditions(SetupExport& work);
/// No firmware knows the tolerance of a logic channel's condition: two plain conditions take its place.
void rewriteTolerances(SetupExport& work);

// export_gauges.cpp

/// A gauge that shows its channel's name or units becomes a text.
void fixPlaceholderTexts(SetupExport& work);
/// Each becomes a needle over a picture of its face, where the display has needles.
void replaceRoundTachos(SetupExport& work);

// export_can.cpp

void insertCanMasks(SetupExport& work);
/// Checks the signals of all messages that are sent, and gives each CRC its definition.
void resolveCrcs(SetupExport& work);

// export_logger.cpp

/// The schedule of the display's logger, and the logger's own setup if that is wanted.
void buildRecordTable(SetupExport& work);
/// Of a store that has been exported: the logger's own setup, as a store's file.
std::string buildLoggerSetup(Velmora5::ItemHandle exportedRoot);

// export_graphics.cpp

void checkFontUsage(SetupExport& work);
void buildFontTables(SetupExport& work);
/// Each becomes pixels of 16 bits, or stays a PNG file where the display shows more than those hold.
void convertPictures(SetupExport& work);
