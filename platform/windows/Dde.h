#pragma once

#include "platform/Types.h"

// Messages of a conversation by dynamic data exchange. wParam is the sender's window. Texts travel as global atoms
// (GlobalAtoms.h), data as memory blocks (Clipboard.h).

constexpr UINT WM_DDE_INITIATE = 0x03E0; ///< sent to all; lParam: the atoms of service and topic
constexpr UINT WM_DDE_TERMINATE = 0x03E1;
constexpr UINT WM_DDE_ACK = 0x03E4; ///< lParam: sent, as that of WM_DDE_INITIATE; posted, packed: a status and the item
constexpr UINT WM_DDE_DATA = 0x03E5;    ///< lParam, packed: a block that begins with DDEDATA, or null, and the item
constexpr UINT WM_DDE_REQUEST = 0x03E6; ///< lParam: the data's clipboard format and the item

/// Plain text, as a format of data.
constexpr UINT CF_TEXT = 1;

struct DDEDATA {
    WORD unused : 13;
    WORD fRelease : 1; ///< the receiver frees the block
    WORD fReserved : 1;
    WORD fAckReq : 1; ///< the receiver answers with WM_DDE_ACK
};

/// Puts two values into the lParam of a packed message. Its receiver frees that, or the sender if the message can't be
/// posted.
LPARAM PackDDElParam(UINT message, UINT_PTR low, UINT_PTR high);

/// These fail for a value that is not packed.
BOOL UnpackDDElParam(UINT message, LPARAM lParam, UINT_PTR* low, UINT_PTR* high);
BOOL FreeDDElParam(UINT message, LPARAM lParam);
