#include "core/drawing/OffscreenDC.h"
#include "core/text/Replace.h"
#include "tools/bench/Benchmark.h"
#include "ui/html/archive/ZipArchive.h"
#include "ui/html/archive/ZipArchivePathAdapter.h"
#include "ui/html/view/ElementHTMLite.h"

#include <iostream>

namespace Bench {
namespace {

constexpr int kCardCount = 300;
constexpr RECT kScreen{0, 0, 340, 1000};

/// A list of firms as the directory shows it: each card is loaded and measured, but only those in sight are painted.
class CardList {
public:
    CardList()
        : m_folder(HtmlUi::GetResourceArchive().GetAdapter(L"")),
          m_sample(m_folder->ReadWideText(L"style_sample.html")) {}

    void FillScreen() {
        for (int top = 0; top < kScreen.bottom; top += m_cards.back().height) {
            AddCard();
            Paint(m_cards.back(), top);
        }
    }

    void MeasureTheRest() {
        while (m_cards.size() < kCardCount)
            AddCard();
    }

    void Paint(std::size_t index) { Paint(m_cards[index], 0); }

private:
    struct Card {
        std::unique_ptr<ElementHTMLite> element;
        int height;
    };

    /// Name, street and numbers differ from card to card, or what pages share would flatter the result.
    std::wstring CardText(std::size_t index) const {
        const std::wstring number = std::to_wstring(1000 + index * 7);
        std::wstring text = m_sample;
        TextReplacer(text)
            .Replace(L"Северное сияние", L"Север-" + number + L" сияние" + number)
            .Replace(L"Строителей, 14", L"Строителей" + number + L", " + number)
            .Replace(L"204-17", number)
            .Replace(L"пенсионерам", L"покупателям" + number);
        return text;
    }

    void AddCard() {
        auto element = std::make_unique<ElementHTMLite>("screen");
        element->SetImages(m_folder->Images());
        element->SetContent(CardText(m_cards.size()));
        const int height = element->ContentSize(kScreen.right).cy;
        if (height <= 0)
            throw std::runtime_error("a card is empty");
        m_cards.push_back({std::move(element), height});
    }

    void Paint(Card& card, int top) {
        if (!card.element->Paint(m_screen, 0, top, kScreen.right, card.height))
            throw std::runtime_error("a card is not painted");
    }

    OffscreenDC m_screen{nullptr, kScreen};
    std::shared_ptr<HtmlUi::ZipArchivePathAdapter> m_folder;
    std::wstring m_sample;
    std::vector<Card> m_cards;
};

void MeasureCards(const City&) {
    CardList list;
    Samples firstScreen, rest, painting;
    firstScreen.Measure([&] { list.FillScreen(); });
    const double heapBefore = HeapMegabytes();
    rest.Measure([&] { list.MeasureTheRest(); });
    for (std::size_t index = 0; index < kCardCount; ++index)
        painting.Measure([&] { list.Paint(index); });

    Report("first screen of 300 cards, with the loading of fonts", firstScreen, 100);
    Report("the other cards, loaded and measured", rest, 500);
    Report("a card that scrolls into sight", painting);
    std::cout << "cards off screen, after all have been shown (aim: 10 MB): " << HeapMegabytes() - heapBefore
              << " MB\n";
}

const Benchmark kCards("html", MeasureCards);

} // namespace
} // namespace Bench
