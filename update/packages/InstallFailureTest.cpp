#include "update/packages/InstallFailure.h"

#include <gtest/gtest.h>
#include <utility>

TEST(InstallFailure, UsualReasonsAreToldInRussian) {
    const std::pair<const char*, const wchar_t*> cases[] = {
        {"cannot copy: No space left on device [/opt/vesk/.installing/0]", L"На диске не хватает места."},
        {"/var/lib/Velm: Permission denied", L"Нет прав на установку."},
        {"a newer version is installed: a-2.0", L"Уже установлена более новая версия."},
        {"another package of this version is installed", L"Уже установлен другой пакет этой версии."},
        {"built for another processor: vesk", L"Не установлен: он сделан для компьютеров с другим процессором."},
        {"there is no sign file /tmp/a-1.0.sign", L"Рядом с пакетом нет файла его подписи."},
        {"Подпись файла не подтверждена: /tmp/a-1.0.sign", L"Пакет повреждён или подписан не издателем программы."},
        {"bad package: it is cut short", L"Пакет повреждён."},
        {"Ошибка подписи файла", L"Пакет повреждён."},
        {"a link in the place of a folder: Photos", L"Установке мешает «Photos» в папке программы."},
        {"missing on this computer: libgif.so.7, libzip.so.4",
         L"Не установлен: на этом компьютере нет «libgif.so.7, libzip.so.4», без чего он не запустится."},
        {"/opt/vesk/a: Is a directory", L"Не удалось установить: /opt/vesk/a: Is a directory"},
        {"", L""},
    };
    for (const auto& [answer, text] : cases)
        EXPECT_EQ(ExplainInstallFailure(answer), text);
}
