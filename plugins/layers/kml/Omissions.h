#pragma once

#include "plugins/layers/kml/TKMLFeature.h"

#include <array>

namespace LumoLayer {

struct Words {
    const wchar_t* one;
    const wchar_t* few;
    const wchar_t* many;
};

/// "21 объект".
std::wstring CountText(unsigned count, const Words& words);

/// Counts what a file of another program holds, and layers can't show.
class Omissions {
public:
    /// Each element of the file, when it is whole.
    void Note(const TXMLObject& element);
    /// Each place mark, after all that is in it.
    void Note(const TKMLPlaceMark& placemark);
    /// Each link to other layers that are not shown.
    void Note(const TKMLNetworkLink&) { ++m_counts[kLink]; }

    // Of the object that is being made; what its last style says counts.
    void NoteIcon(bool hasLostFinish) { m_hasLostFinish = hasLostFinish; }
    void NoteArea(bool hasLostAlpha) { m_hasLostAlpha = hasLostAlpha; }
    /// A folder's look shows only in what lies in it.
    void EndObject(bool isFolder);
    /// Of an endless text, which is cut.
    void NoteEndOfText() { ++m_counts[kEndOfText]; }
    unsigned EndsOfTexts() const { return m_counts[kEndOfText]; }
    /// Objects that the city's map doesn't reach.
    void NoteOutside(unsigned count) { m_counts[kOutside] += count; }

    /// "3 трека, 1 сетевая ссылка, сроки показа 12 объектов"; empty when there is nothing.
    std::wstring Text() const;

private:
    enum Kind {
        kTrack,
        kLink,
        kOverlay,
        kModel,
        kTour,
        kHole,
        kRing,
        kNowhere,
        kOutside,
        kTime,
        kData,
        kFinish,
        kAlpha,
        kEndOfText,
        kCount
    };

    void Note(TKMLGeometry& shape, const TKMLPlaceMark& placemark);

    std::array<unsigned, kCount> m_counts{};
    bool m_isTrack = false; ///< the place mark that is being read
    bool m_hasLostFinish = false;
    bool m_hasLostAlpha = false;
};

} // namespace LumoLayer
