#pragma once

#include "platform/objects/ComPtr.h"

class BaseViewThreadContext;

namespace VeskCore {
struct ICallout;
struct IMapRect;
} // namespace VeskCore

/// Flags and values in the frame's execution context, which plug-ins see too and which lasts for one action of the
/// user; not the marks on the map. None of these throws: a value that cannot be read counts as false, null or 0.
class ViewMarks {
public:
    explicit ViewMarks(BaseViewThreadContext& context) : m_context(context) {}

    void SetAdArticleAutoOpenMark(bool on);
    /// The force-open mark, or the auto-open mark in a city whose options allow that.
    bool IsAdArticleAutoOpen();
    void SetAdArticleForceOpenMark(bool on);
    bool IsAdArticleForceOpen();
    void SetStatOpenCounterBlockMark(bool on);
    bool IsStatOpenCounterAllowed();
    void SetHighlightMark(bool on);
    bool IsHighlightMark();
    void SetSearchFromMarkBannerMark();
    bool IsSearchFromMarkBanner();

    /// The callout in whose tab the user has clicked.
    void SetActionCallout(VeskCore::ICallout* callout);
    ComPtr<VeskCore::ICallout> GetActionCallout();

    /// What a new callout is to keep in view, and at which scales; 0 is no wish.
    void SetCalloutEnsureVisibleExtent(VeskCore::IMapRect* extent);
    ComPtr<VeskCore::IMapRect> GetCalloutEnsureVisibleExtent();
    void ClearCalloutEnsureVisibleExtent();
    int GetCalloutMaxScale();
    int GetCalloutMinScale();
    void SetCalloutWishfulScale(int scale);
    int GetCalloutWishfulScale();
    void ClearCalloutWishfulScale();

private:
    BaseViewThreadContext& m_context;
};

/// Keeps one of the marks set while it lives, and takes it back after an error too.
///
///     const ScopedViewMark forced(context, &ViewMarks::SetAdArticleForceOpenMark);
class ScopedViewMark {
public:
    using Setter = void (ViewMarks::*)(bool);

    ScopedViewMark(BaseViewThreadContext& context, Setter set) : m_marks(context), m_set(set) {
        (m_marks.*m_set)(true);
    }
    ScopedViewMark(const ScopedViewMark&) = delete;
    ScopedViewMark& operator=(const ScopedViewMark&) = delete;
    ~ScopedViewMark() { (m_marks.*m_set)(false); }

private:
    ViewMarks m_marks;
    Setter m_set;
};
