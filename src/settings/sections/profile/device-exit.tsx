import { DeviceExitSection } from "@/sync/account/leaving/device-exit-section";

export const Section = () => <DeviceExitSection />;
