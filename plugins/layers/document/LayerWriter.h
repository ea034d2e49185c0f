#pragma once

#include "plugins/layers/document/TUIDocument.h"

namespace LumoLayer {

class LongWork;

/// Writes the layers of a document, which it holds: messages are handled meanwhile, and the city may close. What is
/// changed then is in the file too.
class LayerWriter {
public:
    explicit LayerWriter(TUIDocument& document) : m_document(document.shared_from_this()) {}

    // Each replaces the file in one step; false leaves it as it was. What takes longer than a moment shows its progress
    // meanwhile, and the user may stop it and go on with his work.
    bool SaveUserPart(const std::wstring& fileName);
    /// Tells the user when the file can't be written. The object may be gone afterwards.
    bool SaveObject(const std::wstring& fileName, const TUIObject& object);

    struct Parts {
        TKMLDraft release, user;
        /// The user's part with what has moved from there to the release's: until that one is saved, this stands for
        /// it.
        std::optional<TKMLDraft> userWithMoved;
    };
    /// For KML files. What moves from one part to the other meanwhile is in one of them. The user notices nothing,
    /// unless it has to be in one go. Throws when the city has closed meanwhile.
    /// Of the document's FMovedToRelease, so many are where they belong on the disk.
    Parts DraftParts(bool isInOneGo, std::size_t settledMoves = 0);

private:
    /// Describes some of the objects in new documents.
    using Description = std::function<void(TKMLParser& parser)>;
    enum class SaveOutcome { Done, Failed, Stopped };
    SaveOutcome Save(const std::wstring& fileName, const Description& describe);
    /// Lets others work meanwhile, and begins anew when they have changed something. Throws when the work has ended.
    void DescribeMeanwhile(TKMLParser& parser, const Description& describe, LongWork& work);

    void DescribeReleasePart(TKMLParser& parser);
    void DescribeUserPart(TKMLParser& parser, const std::vector<TUIObject*>& moved = {});
    void DescribePart(TKMLParser& parser, int first, int last, const std::wstring& issueDate,
                      const std::vector<TUIObject*>& moved = {});
    void Describe(TKMLParser& parser, const std::vector<TUIObject*>& objects,
                  const std::function<void(TKMLDocument&)>& complete);
    void ForgetStyles();

    const std::shared_ptr<TUIDocument> m_document;
    /// Why the system could not write the file, in a line of its own.
    std::wstring m_reason;
};

} // namespace LumoLayer
