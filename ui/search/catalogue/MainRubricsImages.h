#pragma once

#include "ui/html/ImageMap.h"

#include <cstdint>
#include <set>
#include <string>

class City;

namespace CoolRubricator {

/// The pictures that the city gives its main rubrics.
class MainRubricsImages : public ImageMap {
public:
    explicit MainRubricsImages(City& city);

    /// A name in this map; for a rubric without a picture, that of a default one in the catalogue's folder.
    std::wstring GetImageName(std::uint32_t rubric) const;

private:
    void AddPicture(std::uint32_t rubric, const std::string& bytes);

    std::set<std::uint32_t> m_pictured;
};

} // namespace CoolRubricator
