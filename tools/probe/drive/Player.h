#pragma once

#include "platform/windows/ProgramDrive.h"
#include "tools/probe/drive/Matches.h"

#include <filesystem>
#include <map>
#include <set>

namespace Probe::Drive {

/// Plays steps inside the program's process, on a thread of its own.
class Player {
public:
    /// Pictures are saved in the folder.
    Player(ProgramDrive& drive, std::filesystem::path folder) : m_drive(drive), m_folder(std::move(folder)) {}

    /// Returns when all threads are idle; for a step that is done outside the process, that is all it does. A step that
    /// fails throws std::runtime_error. One that ends the program doesn't return.
    void Play(const Step& step);

private:
    void Act(const Step& step);

    std::optional<Match> Find(const Target& target);
    Match Require(const Target& target);
    void MoveTo(const Target& target);

    void Click(const Target& target, MouseButton button, int times);
    void ChooseFromMenu(const std::vector<Target>& path);
    void Drag(const Target& from, const Target& to);
    void TurnWheel(const Target& target, int notches);
    void SetButton(MouseButton button, bool down);

    void PlayMonkey(unsigned seed, unsigned number);
    void Type(const std::wstring& text);
    void Hold(const Key& key);
    void Release(int key);
    void Tap(const std::vector<Key>& chord);

    /// Runs the clock no faster than the real one. False when the time is over first.
    bool RunUntil(const std::function<bool()>& done, int milliseconds);
    std::vector<HWND> Frames() const;
    void CloseDialogsOver(HWND frame);
    [[noreturn]] void Quit();

    void Expect(const Target& target, State state);
    void ExpectAbove(const Target& upper, const Target& lower);
    void ExpectPlace(const Target& target);
    void ExpectCount(const Target& target, std::size_t count);
    void ExpectInside(const Target& inner, const Target& outer);
    void ExpectApart(const Target& first, const Target& second);
    void ExpectScale(int least, int greatest);
    void SavePicture(const Step& step);
    void SavePicturePart(const Step& step);
    void Save(const ScreenPicture& picture, const std::string& name) const;

    ProgramDrive& m_drive;
    std::filesystem::path m_folder;
    std::map<std::string, RECT> m_places; ///< by the spelling of their targets
    std::set<int> m_heldKeys;
    std::set<MouseButton> m_heldButtons;
};

} // namespace Probe::Drive
