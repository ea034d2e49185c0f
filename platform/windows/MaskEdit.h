#pragma once

#include "platform/windows/WindowObject.h"

#include <string_view>
#include <vector>

/// Holds the text of an edit control to a mask. Its text always has the mask's length: digits, blanks where they are
/// missing, and the signs between them, which the user need not type.
class MaskEdit final : public WindowObject {
public:
    /// Takes over an edit control of the calling thread, for as long as both live.
    bool Attach(HWND edit, std::wstring_view mask);

    /// "0" is a digit, "9" a digit or a blank, "\" makes a sign of the next character, as any other is by itself. After
    /// a "!" at its beginning, blanks stand before the digits of their group, which is typed like a whole number. What
    /// follows a ";" changes nothing. An empty mask lets the user type anything.
    void SetMask(std::wstring_view mask);

    /// Whether no digit is missing.
    bool IsComplete() const;

private:
    enum class Place { Digit, OptionalDigit, Sign };

    /// What an edit leads to.
    struct State {
        std::wstring text;
        std::size_t caret;
    };

    /// Places from `start` up to `end` without a sign.
    struct Group {
        std::size_t start;
        std::size_t end;
        bool growsLeft; ///< New digits come in at its right end.
    };

    LRESULT OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override;

    bool IsSign(std::size_t place) const { return m_places[place] == Place::Sign; }
    std::size_t SkipSigns(std::size_t place) const;

    /// Around a place that is no sign.
    Group GroupAt(std::size_t place) const;

    std::wstring Fitted(std::wstring text) const;
    void AlignGroups(std::wstring& text) const;

    State Current() const;
    void Apply(State state);
    State WithoutSelection() const;
    void Type(std::wstring_view characters);
    void TypeDigit(State& state, wchar_t digit) const;
    void TypeSign(State& state, wchar_t sign) const;
    void Erase(bool forwards);

    std::vector<Place> m_places;
    std::wstring m_empty; ///< The mask's signs, with blanks for the digits.
    bool m_alignsRight = false;
};
