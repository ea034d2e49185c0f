#pragma once

#include <string>

class City;

/// What the data tell of a sight, read from its XML (README.md). All texts are HTML, and all are empty when the XML
/// cannot be read.
class SightInfoPage {
public:
    SightInfoPage(City& city, const std::wstring& xml);

    /// The "main.html" of a folder of "SightHtml/", such as L"simple/", with a block for each of the three parts that
    /// the sight has.
    std::wstring Render(const std::wstring& folder) const;

    std::wstring simpleHtml;
    std::wstring author;
    std::wstring dates;
    std::wstring description;

private:
    bool ParseXml(const std::wstring& xml);

    City& m_city;
};

/// A file of "SightHtml/"; the city's own goes before the program's.
std::wstring ReadSightTemplate(City& city, const std::wstring& name);
