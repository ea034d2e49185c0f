#pragma once

#include "platform/objects/VariantTime.h"

#include <ctime>
#include <string>

namespace VeskCore {
struct IBaseReference;
}

// What is sent to the feedback server: one XML text around a report.

namespace Feedback {

/// The first two arguments come from the next two functions, the payload is XML.
std::wstring MakeFeedbackXml(const std::wstring& programInfo, const std::wstring& sender, const std::wstring& payload);
/// Of the program and of the city. Throws what the city's reference answers.
std::wstring MakeProgramInfoXml(VeskCore::IBaseReference* base);
/// Empty when nothing is known of the sender. The texts are plain.
std::wstring MakeSenderXml(const std::wstring& name, const std::wstring& contacts, bool orgMember,
                           bool interestedInAdvertising);

/// "2011.03.05", or "2011.03.05 14:07". Throws for a value that is no date.
std::wstring FormatFeedbackDate(DATE date, bool dateOnly);
std::wstring FormatFeedbackDateTm(const std::tm& time, bool dateOnly);

// The sender's details are kept in the sub-key "Feedback" of the program's common settings, and so is the server.

/// False when they cannot be written.
bool SaveSenderInfo(const std::wstring& name, const std::wstring& contacts);
/// True when both were read and one of them is not empty.
bool LoadSenderInfo(std::wstring& name, std::wstring& contacts);

/// A host, which may have a port.
std::wstring GetFeedbackServer();

} // namespace Feedback
