#pragma once

#include "platform/sync/Time.h"
#include "platform/windows/Controls.h"

/// A date or a time, at first the present one, whose parts are changed by digits, arrows and the wheel.
constexpr const wchar_t* DATETIMEPICK_CLASS = L"SysDateTimePick32";

constexpr DWORD DTS_SHORTDATEFORMAT = 0x00; ///< "dd.MM.yyyy", with a calendar that drops down
constexpr DWORD DTS_UPDOWN = 0x01;          ///< two arrows in place of the calendar
constexpr DWORD DTS_TIMEFORMAT = 0x09;      ///< "HH:mm:ss", with two arrows
constexpr DWORD DTS_RIGHTALIGN = 0x20;      ///< of the calendar

constexpr UINT DTM_GETSYSTEMTIME = 0x1001; ///< lParam: the SYSTEMTIME to fill
constexpr UINT DTM_SETSYSTEMTIME = 0x1002; ///< lParam: a SYSTEMTIME; FALSE when there is no such moment
constexpr UINT DTM_SETMCCOLOR = 0x1006;    ///< wParam: a part of the calendar; lParam: its colour
constexpr UINT DTM_SETFORMAT = 0x1032;     ///< lParam: a text with the parts dd, MM, yyyy, HH, mm and ss; ddd is the
                                           ///< day of the week, which the others settle

constexpr WPARAM MCSC_TITLEBK = 2; ///< behind month and year, which are then as light as the days' ground

/// By WM_NOTIFY: the user has changed the value.
constexpr UINT DTN_DATETIMECHANGE = -759u;
