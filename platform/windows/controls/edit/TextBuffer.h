#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace Platform {

/// An edit control's text with its selection and history. Positions lie between code units, never inside a surrogate
/// pair or a "\r\n".
class TextBuffer {
public:
    using Position = std::size_t;

    const std::wstring& Text() const { return m_now.text; }
    Position Caret() const { return m_now.caret; }
    Position Anchor() const { return m_now.anchor; }
    Position Start() const { return std::min(m_now.anchor, m_now.caret); }
    Position End() const { return std::max(m_now.anchor, m_now.caret); }
    std::wstring_view Selected() const;

    /// Forgets the history, and puts the caret at the beginning.
    void Reset(std::wstring text);
    void Select(Position anchor, Position caret);

    /// Replaces the selection. The letters of a word that is being typed are undone together.
    void Replace(std::wstring_view text, bool typed);

    /// Removes the selection or else, when there is none, what lies between the caret and the position.
    void EraseTo(Position position);

    bool CanUndo() const { return !m_past.empty(); }
    bool Undo() { return Travel(m_past, m_future); }
    bool Redo() { return Travel(m_future, m_past); }

    Position Previous(Position position) const;
    Position Next(Position position) const;
    Position PreviousWord(Position position) const;
    Position NextWord(Position position) const;

    /// The word, the spaces or the signs around a position.
    void SelectWordAt(Position position);

private:
    struct State {
        std::wstring text;
        Position anchor = 0;
        Position caret = 0;
    };

    bool IsInsideCharacter(Position position) const;
    Position RunStart(Position inside) const;
    Position RunEnd(Position inside) const;
    void Remember();
    void Splice(Position start, Position end, std::wstring_view text);
    bool Travel(std::vector<State>& from, std::vector<State>& to);

    State m_now;
    std::vector<State> m_past;
    std::vector<State> m_future;
    bool m_typing = false;
};

} // namespace Platform
