#include "data/testing/Bytes.h"

#include "core/file/CompressedWriter.h"
#include "data/writer/container_writer.h"

#include <string>

namespace VeskData {

byte_string Hex(std::string_view text) {
    byte_string bytes;
    bool isQuoted = false;
    for (std::size_t i = 0; i < text.size(); ++i) {
        if (text[i] == '\'')
            isQuoted = !isQuoted;
        else if (isQuoted)
            bytes.push_back(text[i]);
        else if (text[i] != ' ')
            bytes.push_back(std::stoi(std::string(text.substr(i++, 2)), nullptr, 16));
    }
    return bytes;
}

byte_string Container(std::initializer_list<std::pair<std::string_view, byte_string>> parts) {
    container_writer container;
    for (const auto& [name, part] : parts)
        container.add(name, part);
    return container.bytes();
}

byte_string FileWithMainBlock(const byte_string& container) {
    byte_string file = Hex("07 'VDF' EF 00000000");
    Tesvil::append_little_endian<std::uint32_t>(file, container.size() + 1);
    file.push_back(0);
    append(file, container);
    return file;
}

byte_string FileWithTable(std::string_view name, const byte_string& table) {
    return FileWithMainBlock(Container({{"data", Container({{name, table}})}}));
}

} // namespace VeskData
