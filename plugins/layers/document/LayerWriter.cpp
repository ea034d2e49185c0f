#include "plugins/layers/document/LayerWriter.h"

#include "platform/system/Errors.h"
#include "platform/windows/MessageBox.h"
#include "plugins/layers/document/Moments.h"
#include "plugins/layers/document/PartMoves.h"
#include "plugins/layers/forms/LongWork.h"
#include "plugins/layers/kml/TextValues.h"

namespace LumoLayer {

// Files

bool LayerWriter::SaveUserPart(const std::wstring& fileName) {
    const auto describe = [&](TKMLParser& parser) {
        parser.NewDocument(fileName);
        DescribeUserPart(parser);
    };
    return Save(fileName, describe) == SaveOutcome::Done;
}

bool LayerWriter::SaveObject(const std::wstring& fileName, const TUIObject& object) {
    const ULONG handle = object.FHandle;
    const SaveOutcome outcome = Save(fileName, [&](TKMLParser& parser) {
        TUIObject* const found = m_document->FindObject(handle);
        if (!found)
            throw std::runtime_error("the object has gone");
        parser.NewDocument(fileName);
        parser.form = TKMLForm::Standard;
        Describe(parser, {found}, [&](TKMLDocument& element) {
            element.name = parser.SourceName();
            element.form = L"2";
        });
    });
    if (outcome == SaveOutcome::Failed)
        MessageBoxW(m_document->surroundings.view.GetHandle(),
                    (L"Файл недоступен для записи. Запись отменена." + m_reason).c_str(), L"Ошибка сохранения",
                    MB_OK | MB_ICONERROR);
    return outcome == SaveOutcome::Done;
}

LayerWriter::SaveOutcome LayerWriter::Save(const std::wstring& fileName, const Description& describe) {
    LongWork work(m_document->surroundings.view.GetHandle(), L"Сохраняется «" + ExtractBareFileName(fileName) + L"»…",
                  [&] { return !m_document->IsClosed(); });
    bool isSaved = false;
    ApiCall([&] {
        const auto parser = m_document->FParsers.Lend();
        DescribeMeanwhile(*parser, describe, work);
        work.Run([&](const OnProgress& onProgress) {
            isSaved = parser->Save(fileName, true, onProgress);
            m_reason = L'\n' + Platform::ErrorText(GetLastError());
        });
    });
    return isSaved ? SaveOutcome::Done : work.HasEnded() ? SaveOutcome::Stopped : SaveOutcome::Failed;
}

LayerWriter::Parts LayerWriter::DraftParts(bool isInOneGo, std::size_t settledMoves) {
    constexpr WorkPace kUnnoticed{.own = 4, .theirs = 10}; // a fraction of a frame
    Parts parts;
    const auto describe = [&](TKMLParser& parser) {
        parser.NewDocument(L"");
        DescribeUserPart(parser);
        parts.user = parser.TakeDraft();
        parser.NewDocument(L"");
        DescribeReleasePart(parser);
        parts.release = parser.TakeDraft();
        parts.userWithMoved.reset();
        if (const auto moved = FindMoved(*m_document, settledMoves); !moved.empty()) {
            parser.NewDocument(L"");
            DescribeUserPart(parser, moved);
            parts.userWithMoved = parser.TakeDraft();
        }
    };
    const auto parser = m_document->FParsers.Lend();
    if (isInOneGo) {
        describe(*parser);
    } else {
        LongWork work([&] { return !m_document->IsClosed(); }, kUnnoticed);
        DescribeMeanwhile(*parser, describe, work);
    }
    if (m_document->FEditing) // the dialog may still show a group's picture that has got a copy here: none may go
        parts.user.ofGroups = parts.release.ofGroups = {};
    if (parts.userWithMoved)
        parts.userWithMoved->ofGroups = {};
    return parts;
}

// Descriptions

void LayerWriter::DescribeMeanwhile(TKMLParser& parser, const Description& describe, LongWork& work) {
    bool isStale = false;
    const auto letOthersWork = [&](const auto& meanwhile) {
        const std::uint64_t before = m_document->FVersion;
        meanwhile();
        isStale = m_document->FVersion != before;
        if (isStale || work.HasEnded())
            throw std::runtime_error("not wanted any more, or no longer as it was");
    };
    HRESULT result = S_OK;
    // Whoever changes things all the time must not keep them from being saved. So the turns become longer, and at last
    // this thread does all by itself.
    int triesAside = 3;
    do {
        isStale = false;
        parser.onObject = [&] { letOthersWork([&] { work.GoOn(0, 0); }); };
        if (--triesAside >= 0)
            parser.doAside = [&](const auto& part) {
                letOthersWork([&] { work.Run([&](const OnProgress&) { part(); }); });
            };
        result = ApiCall([&] { describe(parser); });
        parser.onObject = nullptr;
        parser.doAside = nullptr;
        work.TakeLongerTurns();
    } while (isStale && !work.HasEnded());
    if (FAILED(result))
        RefuseCall(result);
}

void LayerWriter::Describe(TKMLParser& parser, const std::vector<TUIObject*>& objects,
                           const std::function<void(TKMLDocument&)>& complete) {
    ForgetStyles();
    const std::shared_ptr<void> end(nullptr, [this](void*) { ForgetStyles(); });
    TKMLDocument& element = parser.Root()->AddDocument();
    element.mapName = m_document->surroundings.cityName;
    for (TUIObject* object : objects)
        object->SaveStyle(element, parser);
    for (TUIObject* object : objects) {
        object->SaveToKML(element, parser);
        parser.TakeText(element);
    }
    complete(element);
}

/// The objects know those of one description. So a new one ends another that lets it work.
void LayerWriter::ForgetStyles() {
    ++m_document->FVersion;
    m_document->EndSave();
    m_document->FLooks.clear();
}

void LayerWriter::DescribePart(TKMLParser& parser, int first, int last, const std::wstring& issueDate,
                               const std::vector<TUIObject*>& moved) {
    std::vector<TUIObject*> objects;
    for (int i = first; i < last; ++i)
        if (!m_document->Child(i).FReadOnly)
            objects.push_back(&m_document->Child(i));
    Describe(parser, objects, [&](TKMLDocument& element) {
        element.name = m_document->surroundings.cityName;
        element.issueDate = issueDate;
        if (first < last)
            m_document->SaveLayer(element);
        for (TUIObject* object : moved) {
            object->SaveStyle(element, parser);
            object->SaveToKML(element, parser);
            element.features.back()->uid = UidWithMoves(*object, object->FMoves - 1);
            parser.TakeText(element);
        }
    });
}

void LayerWriter::DescribeReleasePart(TKMLParser& parser) {
    DescribePart(parser, 0, std::max(m_document->FUserPartStart, 0),
                 DayText(m_document->surroundings.view.GetIssueDate()));
}

void LayerWriter::DescribeUserPart(TKMLParser& parser, const std::vector<TUIObject*>& moved) {
    DescribePart(parser, std::max(m_document->FUserPartStart, 0), m_document->ChildCount(), L"", moved);
}

} // namespace LumoLayer
