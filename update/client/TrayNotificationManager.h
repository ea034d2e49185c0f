#pragma once

#include "update/engine/Connection.h"
#include "update/engine/SynchronizeType.h"

#include <memory>
#include <string>
#include <vector>

class VeskUpdateContext;
struct RunEnd;

/// What the user does with a balloon. A balloon that is not shown at all counts as timed out.
struct TrayNotificationActions {
    struct Answers {
        std::function<void()> onClick;
        std::function<void()> onTimeout;
    };

    Answers newUpdates; ///< This one does not count when it is not shown.
    Answers ended;
    /// In place of the click on the end of a run that has left out these packages.
    std::function<void(const std::vector<std::string>& fullNames)> tryAgain;
    Answers question;
    Answers proxyLogin;
    /// What has been installed needs the program to start anew. The user may have asked for that.
    std::function<void(bool isWanted)> offerRestart;
    /// Whom the actions belong to. A balloon may outlive it, and then leads nowhere.
    std::weak_ptr<void> owner;
};

/// Shows in the program's tray icon how the updates stand, and tells of news by balloons, unless the user looks at the
/// update centre or wants none. After a run that needs it, it offers to start the program anew.
class TrayNotificationManager {
public:
    /// The context must outlive the object.
    TrayNotificationManager(VeskUpdateContext& context, std::function<bool()> isUserLooking,
                            TrayNotificationActions actions);
    /// Restores the program's icon.
    ~TrayNotificationManager();

    /// In place of a download.
    void ShowSynchronizeState();
    /// The user now sees there which updates there are.
    void OnCentreOpened() const;
    /// The user is to open the update centre, which asks for it.
    void TellOfProxyLogin() const;
    void TellOfEnd(const RunEnd& end);
    /// A run waits for the user, who has turned to something else.
    void TellOfQuestion();

private:
    struct Look {
        int icon;
        std::wstring tooltip;
    };

    Look LookOf(UpdateUtil::SynchronizeType state) const;
    static void Show(const Look& look);
    /// What the user sees in the update centre needs no notice, not even by the notifier.
    void MarkPackagesSeen() const;

    void OnNewPackages();
    /// Without an icon in the tray nobody hears of a failure.
    static void LeaveToNotifier(RunEnd end);
    std::function<void()> WhileOwned(std::function<void()> action) const;
    bool ShowBalloon(const std::wstring& title, const std::wstring& text,
                     const TrayNotificationActions::Answers& answers, bool isOffer = false) const;

    VeskUpdateContext& m_context;
    std::function<bool()> m_isUserLooking;
    TrayNotificationActions m_actions;
    std::vector<UpdateUtil::Connection> m_connections;
};
