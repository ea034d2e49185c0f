#pragma once

#include <optional>
#include <string>

/// The switches of the program's command line, which `StartArguments` reads. `RootCommandLine` reads lines of plug-ins
/// and other programs, and takes only those that `ApplySwitch` applies. NoTheme, NoMTA, Automation, Register and
/// Unregister are other words for NoSkin, Separate, Embedding, RegServer and UnregServer.
enum class Switch {
    Behind, ///< The program starts by itself, while the user is at work in another one.
    Embedding,
    ForceFeedback,
    InstallUpdates,
    Log,
    NoSkin,
    NoUpdate,
    RegServer,
    RetryUpdates,
    Separate,
    ShowUpdates,
    UnregServer,
};

struct GivenSwitch {
    Switch name;
    /// The log's configuration: what follows "Log:", and "{*}" for "Log" alone.
    std::wstring value;
};

/// A word that begins with "-" or "/" and goes on with a switch's name, in any letter case.
std::optional<GivenSwitch> ParseSwitch(std::wstring_view word);

/// Puts Log, NoSkin or ForceFeedback into effect; the other switches only steer the start.
void ApplySwitch(const GivenSwitch& given);

// What has been switched on for the whole process. Nothing switches it off again.

/// The standard controls keep the platform's colours. Too late once ApplySkin has run.
void SetNoSkinSwitch();
/// Gives the theme's colours to the standard controls, unless that switch came first. Only the first call acts.
void ApplySkin();

/// Feedback is offered whatever the city's options say.
void SetForceFeedbackSwitch();
bool IsForceFeedbackSwitch();

/// This process neither looks for a running instance nor serves as one.
void SetSeparateMode();
bool IsSeparateMode();
