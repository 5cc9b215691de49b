#pragma once

#include <fstream>

#include "can/can_setup.h"
#include "can/database/import_dbc.h"
#include "can/database/import_dbc_model.h"
#include "setup/model/can_port_items.h"
#include "support/temporary_folder.h"

/// A DBC text with both byte orders, texts for numbers, a float and multiplexing.
inline constexpr const char* engineDbc = R"(BU_: ECU Dash
BO_ 291 Engine: 8 ECU
 SG_ Revs : 7|16@0+ (0.25,0) [0|16000] "rpm" Dash
 SG_ Oil : 16|8@1- (1,0) [0|0] "°C" Dash
 SG_ Gear : 24|4@1- (1,0) [0|0] "" Dash
 SG_ Boost : 32|32@1- (1,0) [0|0] "kPa" Dash
BO_ 2566844672 Wheels: 8 Vector__XXX
 SG_ Corner M : 0|2@1+ (1,0) [0|0] "" Dash
 SG_ Left m0 : 8|12@1+ (0.0009765625,-40) [0|0] "bar" Dash
 SG_ Right m3 : 15|12@0- (0.1,0) [0|0] "__r_km/h" Dash
CM_ SG_ 291 Revs "Of the crank";
BA_DEF_ BO_ "GenMsgCycleTime" INT 0 1000;
BA_ "GenMsgCycleTime" BO_ 291 20;
VAL_ 291 Gear -1 "R" 0 "N" 1 "First" 2 "Second" 3 "Third" ;
SIG_VALTYPE_ 291 Boost : 1;
)";

/// A setup into which DBC texts are imported, and a folder for files.
struct DatabaseSetup : CanSetup {
    using Choice = ItemConflictChoice;
    using CanSetup::CanSetup;

    /// Imports a DBC text. Questions are added to `asked`, and get `answer` as the answer.
    bool import(std::string_view text, uint32_t portNumber = 0, ImportDbcMode mode = ImportDbcMode::Import) {
        ImportDbcModel model;
        model.loadText(text, "test.dbc");
        return ImportDbc(model, portNumber, mode, task(), resolver()).run();
    }
    UserTask task() const { return {nullptr, "Import", setup}; }
    DuplicateResolver resolver() {
        return [this](const ResolveDuplicateOptions& conflict) {
            asked.push_back(conflict);
            return answer;
        };
    }

    /// Returns the names of the signals that a port receives, separated by commas.
    std::string received(uint32_t portNumber = 0) const {
        std::string names;
        for (const CanSetupSignal& each : port(portNumber).signals())
            if (!each.isPredefined()) names += (names.empty() ? "" : ",") + each.name().toUtf8();
        return names;
    }

    quor::String pathOf(const char* name) const { return quor::String((folder.path / name).string()); }
    quor::String write(const char* name, std::string_view bytes) const {
        std::ofstream(folder.path / name, std::ios::binary) << bytes;
        return pathOf(name);
    }
    /// Runs a Python script in the folder, and returns true if it succeeds. The script can read DBC files by
    /// `load`.
    bool runsInPython(const std::string& script) const {
        write("check.py",
              "import logging; logging.disable()\nimport canmatrix, canmatrix.formats, math\n"
              "def load(path, encoding='latin1'):\n"
              "    return canmatrix.formats.loadp_flat(path, 'dbc', dbcImportEncoding=encoding)\n" +
                  script);
        return std::system(("cd '" + folder.path.string() + "' && /usr/bin/python3 check.py").c_str()) == 0;
    }

    ResolveDuplicateResult answer;
    std::vector<ResolveDuplicateOptions> asked;
    TemporaryFolder folder;
};

inline constexpr const char* canmatrixFolder = "/usr/lib/python3/dist-packages/canmatrix/";
