#pragma once

namespace UpdateServerLib {

/// The kind of protocol that a server speaks. The numbers are those of InfoFile::GetFormat.
enum class ProtocolVersion {
    Unknown = 0,
    Preparing = 1,  ///< The older one: the server prepares packages, and its descriptions have format 2.
    PlainFiles = 2, ///< Called version 3: the server only offers files, answers "/ping", and has format 3.
};

} // namespace UpdateServerLib
