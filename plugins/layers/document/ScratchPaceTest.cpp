#include "platform/sync/Clock.h"
#include "platform/windows/TestDrive.h"
#include "plugins/layers/document/testing/TestDocument.h"

#include <chrono>
#include <gtest/gtest.h>
#include <thread>

using namespace LumoLayer;

TEST(Scratch, Pace) {
    WindowThread thread;
    std::unique_ptr<TestCity> city;
    thread.Run([&] {
        city = std::make_unique<TestCity>();
        for (int f = 0; f < 100; ++f) {
            auto& folder = city->document->Make<TUIFolder>();
            for (int i = 0; i < 2000; ++i) {
                auto& p = folder.Make<TUIPoint>();
                p.FName = L"Место " + std::to_wstring(i);
                p.FDescription = L"Спросить сторожа";
                p.FPoints = {{1.0 + i, 2.0}};
            }
        }
    });
    using Clock = std::chrono::steady_clock;
    const auto ms = [](auto d) { return std::chrono::duration<double, std::milli>(d).count(); };
    for (const int kind : {0, 1, 2}) {
        std::atomic<bool> done = false;
        const auto start = Clock::now();
        double took = 0;
        std::thread saver([&] {
            thread.Run([&] {
                ApiCall([&] {
                    if (kind == 2)
                        city->Writer().SaveUserPart(L"own.kml");
                    else
                        city->Writer().DraftParts(kind == 0);
                });
                took = ms(Clock::now() - start);
            });
            done = true;
        });
        std::vector<double> waits;
        while (!done) {
            const auto t = Clock::now();
            thread.Run([] {});
            waits.push_back(ms(Clock::now() - t));
            std::this_thread::sleep_for(std::chrono::milliseconds(3));
        }
        saver.join();
        std::ranges::sort(waits);
        std::printf("%s: %.0f ms; %zu pings, median %.1f, 95%% %.1f, longest %.1f ms\n",
                    kind == 0 ? "in one go" : kind == 1 ? "unnoticed" : "export", took, waits.size(),
                    waits[waits.size() / 2], waits[waits.size() * 95 / 100], waits.back());
    }
    thread.Run([&] { city = nullptr; });
}
