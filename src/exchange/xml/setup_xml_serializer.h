#pragma once

#include <cstdint>
#include <functional>
#include <map>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <unordered_map>
#include <unordered_set>
#include <utility>
#include <vector>

#include "exchange/xml/stored_rest.h"
#include "exchange/xml/transfer_steps.h"
#include "framework/base/guarded_object.h"
#include "framework/base/rc_object.h"
#include "framework/base/transfer_log.h"
#include "graphics/bitmaps/image_files.h"
#include "setup/model/setup_item.h"
#include "setup/model/setup_undo_scope.h"

class Gauge;
class GaugeGroup;
class Graphic;
class Properties;
class ScreenPage;
class Setup;

namespace quor {
class Archive;
class ArchiveMemento;
} // namespace quor

/// A document that is written and read on trial, to learn what its words make of each item.
struct XmlRehearsal {
    std::map<const SetupItem*, uint32_t> numbers;    ///< of the items that were written
    std::map<uint32_t, quor::RCPtr<SetupItem>> made; ///< of each, when it was read
    std::map<quor::String, EncodedPicture> pictures; ///< by the names of their files, in place of their data
    bool isOver = false;
};

/// Those that reading has asked for.
void dropGaugeProperties(const Setup& setup, const TransferSteps& steps);

/// Moves the sections of a display setup XML file between one setup and one document, whose archive stands in
/// the root element. What the words of a section don't tell of an item stands beside them as a StoredRest.
class SetupXmlSerializer {
  public:
    using Item = quor::RCPtr<SetupItem>;

    /// The rehearsal is null for reading a real file. A step is done for each signal, channel and gauge, and
    /// when loading once more for the properties of each gauge.
    SetupXmlSerializer(Setup& setup, quor::Archive& archive, TransferLog& messages, XmlRehearsal* rehearsal,
                       TransferSteps& steps);
    ~SetupXmlSerializer();

    /// The defaults are a new setup for the same display.
    void write(const Setup& defaults);
    /// Into a new setup. Throws a quor::Exception where it can't go on.
    void read();

  private:
    /// An element with the text or number of one value.
    struct Word {
        std::string_view element;
        uint16_t vid;
    };
    struct PendingRest {
        Item item;
        StoredRest rest;
    };
    struct PendingProperties {
        quor::String owner; ///< for messages
        bool isGroup;
        bool comesAgain; ///< once what is stored beside them has been applied
        std::function<Properties*()> properties;
        quor::RCPtr<quor::ArchiveMemento> place;
    };
    /// All that listens to the setup hears of each step, and the windows wait meanwhile: so many items share
    /// one.
    static constexpr size_t itemsInStep = 250;

    /// Those that the items of one kind may have: looking for each new one among thousands takes minutes.
    struct GroupNames {
        std::unordered_set<quor::String> names;
        uint32_t count = 0; ///< of the items
    };
    struct PendingInput {
        Item owner;
        uint16_t number;
        quor::String name;
        bool mayBeSignal;
    };

    // setup_xml_serializer.cpp
    void exchangeWords(quor::Archive& place, SetupItem& item, std::span<const Word> words);
    /// The items of a kind, in a list of the element's plural. A list that is read takes the place of theirs.
    void exchangeItems(const std::string& element, SetupItem& owner, uint16_t tid,
                       const std::function<void(const Item&)>& exchange);
    /// When loading, it is applied at the very end, and then the item's properties once more, if these tell
    /// of it. Whether there is one.
    bool exchangeRest(const Item& item, const LeftOut& leftOut = {}, bool hasProperties = false);
    StoredRest restOf(const Item& item, const LeftOut& leftOut, bool hasProperties) const;
    void applyRests();
    void writeSettings(const Setup& defaults);
    void readSettings();
    void writeGraphics();
    void readGraphics();
    /// For the rehearsal, which then has no picture that can't be loaded.
    void encode(const Graphic& graphic);
    std::optional<EncodedPicture> readPicture(const quor::String& name);
    void exchangeFonts();
    void exchangePresets();
    void exchangeLeds();
    void exchangeLogger();
    void exchangeSensorSupply();
    /// Says in messages where the text stands that is no value. A number that isn't one to its end refuses
    /// the whole file.
    void readAt(const quor::String& name, const std::function<void()>& read);
    /// Warns of other texts that are no values. What was read before one stays.
    void tellFailures(const quor::String& name, const std::function<void()>& read);
    void warn(const quor::String& text);

    // setup_xml_channels.cpp
    Item findNamed(SetupItem& parent, uint16_t tid, const quor::String& name);
    /// After each name that is given while the document is read.
    void noteName(const SetupItem& item);
    Item findOrAppendNamed(SetupItem& parent, uint16_t tid, const quor::String& name);
    Item findOrAppendChannel(const quor::String& name);
    /// False, and told, when an element of that name was read before.
    bool isFirst(const Item& item, const quor::String& name);
    void writeCanPorts();
    void readCanPorts();
    void exchangePortSettings(uint32_t port);
    void exchangeSource(const Item& source);
    /// Those computed from what a CAN port receives, or for -1 all others.
    void writeChannels(int port);
    void readChannels();
    void exchangeChannel(const Item& channel);
    void exchangeSentSignals(const Item& message);
    /// What no display can do is told, and becomes the usual value.
    void replaceUnknownNumber(SetupItem& item, std::string_view element, uint16_t vid, uint64_t count,
                              uint8_t usual);
    void replaceUnknownDataType(SetupItem& signal);
    void replaceUnknownNumbers(SetupItem& message);
    void restoreOwnScaling(SetupItem& channel);
    void keepEditedUnits();
    void writeSensor(const Item& channel);
    void readSensor(const Item& channel);
    void exchangeSensorContents(const Item& sensor, const Item& channel);
    Item exchangeSensorIdentity(Item sensor, const quor::String& usualName);
    void exchangeSharedSensors();
    void exchangeInputs(const Item& owner, bool onlyFiltered);
    void exchangeChannelName(std::string_view element, const Item& owner, uint16_t number);
    void resolveInputs(bool isLastTime);
    void pairCompanions();
    void completeMaths();
    void convertSentSignals();

    // setup_xml_pages.cpp
    void writePages();
    void readPages();
    void exchangePage(ScreenPage& page);
    void exchangeKeypadEvents(const Item& page);
    void tellUnknownEffect(const SetupItem& event);
    void exchangeEvents(const Item& page);
    void writeGauges(ScreenPage& page);
    void writeGauge(const Item& item, Gauge* gauge);
    void readGauges(ScreenPage& page, GaugeGroup* group, int depth);
    void readPlainGauge(const Item& page, uint16_t type);
    /// The properties of an object with what is stored beyond them. The function answers null once it is
    /// gone. When loading, they wait for `applyPendingProperties`.
    void exchangeObject(const Item& item, const LeftOut& leftOut,
                        const std::function<Properties*()>& properties);
    void applyPendingProperties();
    void applyProperties(const std::vector<PendingProperties>& objects);
    void applyInSteps(std::span<const PendingProperties> objects);

    Setup& setup;
    quor::Archive& archive;
    TransferLog& messages;
    XmlRehearsal* const rehearsal;
    TransferSteps& steps;
    quor::String place; ///< of what is being read
    const quor::GuardedObject listener;

    std::map<std::pair<const SetupItem*, uint16_t>, GroupNames> groupNames;
    std::map<int, std::vector<Item>> channelsByPort;
    std::vector<Item> sharedSensors;
    std::map<const SetupItem*, bool> isSensorListed;
    std::vector<Item> readPlainGauges;
    std::optional<SetupUndoScope> pageStep; ///< while the gauges of a page are read
    /// Of elements with a name. Sensors that are shared aren't among them.
    std::unordered_map<const SetupItem*, Item> itemsRead;
    bool isInCanPort = false; ///< while the channels of one are read
    std::vector<PendingInput> pendingInputs;
    std::vector<PendingProperties> pendingProperties;
    std::vector<PendingProperties> editableProperties; ///< of what has a rest
    std::vector<PendingRest> pendingRests;
};
