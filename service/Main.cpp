#include "service/CVeskInstallServiceModule.h"

int main(int argc, char** argv) {
    return CVeskInstallServiceModule::Instance().Main({argv + 1, argv + argc});
}
