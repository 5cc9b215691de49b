#pragma once

#include <cstdint>

/// The work of one run of the build tool: a single command, or steps of the pipeline joined by `|`.
enum class JwxWorkflow : uint32_t {
    None = 0,

    Matlab = 1,
    Compile = 2,
    Embed = 4,
    Deploy = 8,
    Build = 32, ///< an incremental build, which replaces `Matlab` and `Compile`

    Doctor = 16,
    Configure = 17,
    ConfigureFresh = 18,
    Ipc = 19,
    Codegen = 20,
    Stage = 21,
    Clean = 22
};

constexpr JwxWorkflow operator|(JwxWorkflow left, JwxWorkflow right) {
    return JwxWorkflow(uint32_t(left) | uint32_t(right));
}

/// Returns the tool's first argument; null if the tool can't run these steps together.
const char* commandWord(JwxWorkflow workflow);
bool producesPackage(JwxWorkflow workflow);
/// True if the workflow programs a display, and so needs a serial number.
bool isDeploying(JwxWorkflow workflow);

/// The steps that the user has chosen for a build. Some steps require others.
class JwxPipeline {
  public:
    bool has(JwxWorkflow step) const { return steps & uint32_t(step); }
    /// True if other steps require this one, so that the user can't switch it off.
    bool isForced(JwxWorkflow step) const;
    /// Switches a step on or off. When `Build` is switched off, `Matlab` and `Compile` are as before.
    void set(JwxWorkflow step, bool isOn);
    JwxWorkflow workflow() const;

  private:
    static constexpr auto fullBuild = uint32_t(JwxWorkflow::Matlab | JwxWorkflow::Compile);

    uint32_t steps = fullBuild | uint32_t(JwxWorkflow::Build | JwxWorkflow::Embed | JwxWorkflow::Deploy);
    uint32_t remembered = fullBuild;
};
