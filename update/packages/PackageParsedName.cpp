#include "update/packages/PackageParsedName.h"

#include "core/Exceptions.h"
#include "core/text/Conversion.h"
#include "core/text/RussianCase.h"

#include <algorithm>

namespace UpdateServerLib::V3 {
namespace {

std::string JoinQualifier(const std::string& text, const std::string& qualifier) {
    return qualifier.empty() ? text : text + '~' + qualifier;
}

/// Takes the text before the first "-" off the front, and the "-" with it.
std::string_view TakeField(std::string_view& rest, const char* failure) {
    const std::size_t dash = rest.find('-');
    if (dash == rest.npos)
        throw Tesvil::exception(failure);

    const std::string_view field = rest.substr(0, dash);
    rest.remove_prefix(dash + 1);
    return field;
}

PackageParsedName Parse(std::string_view rest) {
    PackageParsedName parsed;
    SplitNameQualifier(TakeField(rest, "нет знака '-'"), parsed.name, parsed.description);

    const std::size_t dash = rest.find('-');
    parsed.version = ParsePackageVersion(rest.substr(0, dash));
    if (dash == rest.npos)
        return parsed;

    rest.remove_prefix(dash + 1);
    if (TakeField(rest, "нет второго знака '-' в версии дельта-пакета") != "from")
        throw Tesvil::exception("нет слова from в версии дельта-пакета");
    parsed.sourceVersion = ParsePackageVersion(rest);
    parsed.isDelta = true;
    return parsed;
}

void RequireOnePackage(const PackageParsedName& first, const PackageParsedName& second) {
    if (first.name != second.name)
        throw Tesvil::exception("Запрошено имя дельта-пакета для разных пакетов");
    if (first.description != second.description)
        throw Tesvil::exception("Запрошено имя дельта-пакета для разных пакетов(отличается описание)");
}

} // namespace

PackageVersion::PackageVersion(std::string number, std::string qualifier)
    : qualifier(std::move(qualifier)), number(std::move(number)) {}

std::string PackageVersion::GetText() const {
    return JoinQualifier(number, qualifier);
}

std::weak_ordering PackageVersion::operator<=>(const PackageVersion& other) const {
    return CompareNatural(AnsiToWide(number), AnsiToWide(other.number)) <=> 0;
}

PackageParsedName::PackageParsedName(const std::string& fullName) : PackageParsedName(ParsePackageFullName(fullName)) {}

PackageParsedName::PackageParsedName(const std::wstring& fullName) : PackageParsedName(WideToAnsi(fullName)) {}

PackageParsedName::PackageParsedName(std::string name, std::string description, PackageVersion version)
    : name(std::move(name)), description(std::move(description)), version(std::move(version)) {}

PackageParsedName::PackageParsedName(std::string name, std::string description, PackageVersion version,
                                     PackageVersion sourceVersion)
    : name(std::move(name)), description(std::move(description)), version(std::move(version)),
      sourceVersion(std::move(sourceVersion)), isDelta(true) {}

std::string PackageParsedName::GetQualifiedName() const {
    return JoinQualifier(name, description);
}

std::string PackageParsedName::GetFullName() const {
    const std::string whole = GetQualifiedName() + '-' + version.GetText();
    return isDelta ? whole + "-from-" + sourceVersion.GetText() : whole;
}

std::wstring PackageParsedName::GetFullNameW() const {
    return AnsiToWide(GetFullName());
}

void SplitNameQualifier(std::string_view text, std::string& before, std::string& after) {
    const std::size_t tilde = text.find('~');
    before = text.substr(0, tilde);
    if (tilde != text.npos)
        after = text.substr(tilde + 1);
}

PackageVersion ParsePackageVersion(std::string_view text) {
    PackageVersion version;
    SplitNameQualifier(text, version.number, version.qualifier);
    return version;
}

PackageParsedName ParsePackageFullName(const std::string& fullName) try {
    return Parse(fullName);
} catch (const std::exception& error) {
    throw Tesvil::exception(std::string("Невозможно разобрать полное имя пакета (") + error.what() + "): " + fullName);
}

bool PackageParsedName::operator<(const PackageParsedName& other) const {
    RequireOnePackage(*this, other);
    return version < other.version;
}

PackageParsedName MakeDeltaPackageName(const PackageParsedName& target, const PackageParsedName& source) {
    RequireOnePackage(target, source);
    if (target.isDelta || source.isDelta)
        throw Tesvil::exception("Запрошено имя дельта-пакета для неполных пакетов");
    return {target.name, target.description, target.version, source.version};
}

bool IsSafeInFileName(std::string_view text) {
    const auto isControl = [](unsigned char byte) { return byte < ' ' || byte == 0x7F; };
    return text.find_first_of("/\\\"'*?") == text.npos && std::ranges::none_of(text, isControl);
}

} // namespace UpdateServerLib::V3
