#include "plugins/notes/model/Categories.h"

#include "api/idl/Factory.h"
#include "api/util/ApiCall.h"
#include "platform/drawing/Bitmaps.h"
#include "platform/programs/Resources.h"
#include "plugins/notes/controls/Resources.h"
#include "plugins/notes/model/NoteTexts.h"
#include "plugins/notes/model/TextConversions.h"
#include "plugins/notes/model/XmlElements.h"

#include <algorithm>
#include <tinyxml.h>

using namespace VeskCore;

namespace LumoNotes {
namespace {

constexpr std::wstring_view kTagPrefix = L"MYUNIQUETAG";
constexpr const wchar_t* kDefaultNames[] = {L"красный", L"желтый",     L"зеленый",  L"голубой",
                                            L"синий",   L"фиолетовый", L"оранжевый"};
static_assert(std::size(kDefaultNames) == Categories::kCount);

constexpr int kFirstMenuPicture = 257;
constexpr int kFirstCardPicture = 264;
constexpr int kListPictures = 280;
constexpr int kListPictureWidth = 15;

std::wstring MakeTag(int category) {
    return std::wstring(kTagPrefix) + std::to_wstring(category);
}

std::wstring ReadName(const TiXmlElement* element) {
    const char* text = TextOf(element);
    return text ? UnescapeHtml(Utf8ToUtf16(text)) : std::wstring();
}

} // namespace

void CategoryImageSet::LoadRasters(int firstResource, IBaseViewThread* view) {
    ApiCall([&] {
        const auto factory = Ask(view, &IBaseViewThread::get_Factory);
        const auto pictures = Ask(factory, &IVeskObjectFactory::CreateRasterSet);
        m_rasters = pictures.As<IRasterSet>();
        for (int category = 0; category < Categories::kCount; ++category) {
            Tell(pictures, &IRasterSetEdit::Add, MakeTag(category), LoadPngRaster(view, firstResource + category));
            if (const auto finer = LoadPngRaster(view, firstResource + category, L"PAPER"))
                Tell(pictures, &IRasterSetEdit::Add, L"paper/" + MakeTag(category), finer);
        }
        Tell(pictures, &IRasterSetEdit::LockEditItf);
    });
}

ComPtr<IRaster> CategoryImageSet::GetRaster(int category) const {
    return m_rasters ? Ask(m_rasters, &IRasterSet::get_Raster, MakeTag(category)) : nullptr;
}

std::wstring CategoryImageSet::MakeImageHtml(int category) {
    if (category < 0 || category >= Categories::kCount)
        return {};
    const std::wstring tag = MakeTag(category);
    return L"<a href= \"" + tag + L"\"><img id=\"" + tag + L"\" src=\"" + tag + L"\" align=\"middle\"></a>";
}

Categories::Categories() : m_names(std::begin(kDefaultNames), std::end(kDefaultNames)) {}

Categories::~Categories() {
    ImageList_Destroy(m_imageList);
}

void Categories::LoadImages(IBaseViewThread* view) {
    m_menuImages.LoadRasters(kFirstMenuPicture, view);
    m_cardImages.LoadRasters(kFirstCardPicture, view);
    ImageList_Destroy(m_imageList);
    m_imageList = ImageList_LoadImageW(Module(), MAKEINTRESOURCEW(kListPictures), kListPictureWidth, kCount,
                                       CLR_DEFAULT, IMAGE_BITMAP, LR_CREATEDIBSECTION);
}

std::wstring Categories::Name(int category) const {
    return category >= 0 && category < Count() ? m_names[category] : std::wstring();
}

std::wstring Categories::Tag(int category) const {
    return MakeTag(category);
}

int Categories::IndexOfTag(const std::wstring& tag) {
    if (tag.size() <= kTagPrefix.size())
        return -1;
    int index = 0;
    for (const int letter : std::wstring_view(tag).substr(kTagPrefix.size())) {
        if (letter < '0' || letter > '9')
            break;
        // Far beyond the last category all numbers are alike.
        index = std::min(10 * index + (letter - '0'), 1'000'000);
    }
    return index;
}

bool Categories::IsCategoryTag(const std::wstring& tag) {
    const int index = IndexOfTag(tag);
    return tag.find(kTagPrefix) != tag.npos && index >= 0 && index < kCount;
}

bool Categories::SetName(int category, const std::wstring& name) {
    return std::exchange(m_names.at(category), name) != name;
}

void Categories::Save(TiXmlElement& parent) const {
    TiXmlElement& element = AppendElement(parent, "Categories");
    for (const std::wstring& name : m_names)
        AppendText(element, "Category", Utf16ToUtf8(EscapeHtml(name)));
}

bool Categories::Load(const TiXmlElement& parent) {
    std::vector<std::wstring> names;
    const TiXmlElement* list = parent.FirstChildElement("Categories");
    const TiXmlElement* element = list ? list->FirstChildElement("Category") : nullptr;
    for (; element; element = element->NextSiblingElement())
        if (std::wstring name = ReadName(element); !IsBlank(name))
            names.push_back(std::move(name));
    if (names.size() != kCount)
        names = Categories().m_names;
    return std::exchange(m_names, names) != names;
}

void Categories::TakeUpChanges(const Categories& former, const Categories& present) {
    for (int category = 0; category < kCount; ++category)
        if (m_names[category] == former.m_names[category])
            m_names[category] = present.m_names[category];
}

} // namespace LumoNotes
