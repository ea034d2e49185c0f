#pragma once

#include "ui/search/popup/IPopupCtrlItem.h"

#include <string_view>

struct PopupCtrlColors {
    struct Texts {
        COLORREF text = 0;
        COLORREF type = 0;
        COLORREF alias = 0;
        COLORREF templateText = 0; ///< The fixed words around a typed text.
    };

    Texts normal;
    Texts selected;
    COLORREF hotBackground = 0; ///< Of a highlighted row that is not the current one.
};

/// The theme's table, which lives as long as the process.
const PopupCtrlColors& GetThemePopupColors();

/// A row with colours, all black at first, that remembers its size.
class PopupCtrlItemBase : public IPopupCtrlItem {
public:
    /// The table must outlive the row; null changes nothing. Returns the argument.
    const PopupCtrlColors* SetColors(const PopupCtrlColors* colors);

    SIZE GetSize(HDC dc, bool recalc) override;

protected:
    /// Without the margins.
    virtual SIZE MeasureContent(HDC dc) const = 0;

    /// Returns what is left of the rectangle inside the margins.
    RECT DrawBackground(HDC dc, const RECT& rect, bool highlighted, bool hotOnly) const;
    const PopupCtrlColors::Texts& GetTextColors(bool highlighted) const;

    static SIZE MeasureText(HDC dc, std::wstring_view text);

    /// Draws at the left of the line, and moves that edge behind the text. Returns the text's height.
    static int DrawNext(HDC dc, RECT& line, std::wstring_view text, COLORREF colour, UINT format);

private:
    static constexpr PopupCtrlColors kBlack{{0, 0, 0, 0}, {0, 0, 0, 0}, 0};

    const PopupCtrlColors* m_colors = &kBlack;
    SIZE m_size{};
};

/// The usual row: "text - type", with the alias on a second line. Any of the three may be empty.
class VeskPopupCtrlItem : public PopupCtrlItemBase {
public:
    void Draw(HDC dc, const RECT& rect, bool highlighted, bool hotOnly) override;

    virtual std::wstring GetTypeText() const = 0;
    virtual std::wstring GetAliasText() const = 0;

private:
    SIZE MeasureContent(HDC dc) const override;
};

class VeskPopupCtrlItemImmutable : public VeskPopupCtrlItem {
public:
    explicit VeskPopupCtrlItemImmutable(std::wstring text, std::wstring typeText = {}, std::wstring aliasText = {})
        : m_text(std::move(text)), m_typeText(std::move(typeText)), m_aliasText(std::move(aliasText)) {}

    std::wstring GetText() const override { return m_text; }
    std::wstring GetTypeText() const override { return m_typeText; }
    std::wstring GetAliasText() const override { return m_aliasText; }

private:
    std::wstring m_text;
    std::wstring m_typeText;
    std::wstring m_aliasText;
};
