#pragma once

#include <iosfwd>
#include <string>

/// What a branch's phone row says about its number, as plain text.
struct ContactPhoneTexts {
    std::wstring formatted;
    /// May hold "&nbsp;" and "&minus;", which reach the HTML as they are.
    std::wstring formattedNoBreak;
    std::wstring dial;
    /// Empty when there is none.
    std::wstring extension;
};

/// Writes a phone number for a card: `ContactLinkWriter{...}.Write()`. It owns nothing. In HTML the phone's texts and
/// the icon's address are escaped; the label is the caller's own HTML.
struct ContactLinkWriter {
    /// The number becomes a "callto:" link; only in HTML.
    bool link;
    /// HTML with non-breaking blanks, rather than plain text.
    bool nonBreaking;
    /// The lead-in is the image, rather than the label.
    bool icon;
    const std::wstring& iconSource;
    const std::wstring& label;
    const ContactPhoneTexts& phone;
    std::wostream& output;

    void Write() const;
};
