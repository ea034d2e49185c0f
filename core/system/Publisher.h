#pragma once

#include <string>
#include <vector>

/// Who distributes this copy of Vesk: the file "publisher.conf" beside the programs (installer/publisher.conf tells its
/// lines). What it leaves out has a made-up value.
struct Publisher {
    /// Base addresses. The file may name none, and only GetPublisher makes some up.
    std::vector<std::wstring> updateServers;
    // Without "http://".
    std::wstring feedbackHost = L"feedback.vesk.test";
    std::wstring pluginsPage = L"plugins.vesk.test";
    /// The key that must have signed all packages, in the form that core/crypto/SignedFile.h takes. Without it no
    /// signature counts.
    std::string packageKey;
    /// Where the key lies that signs. Only the publisher's own file tells it, and programs never get that line.
    std::string privateKeyFile;
    /// What the file names besides, for a check of it: misspelt, or of a newer version.
    std::vector<std::string> unknownNames;
};

/// Read once. Never throws.
const Publisher& GetPublisher();

Publisher ReadPublisher(std::istream& file);
