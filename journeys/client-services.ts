export { authService } from "../src/shell/server/auth-service";
export { deviceService } from "../src/shell/server/device-service";
export { repositories } from "../src/store/repositories/repositories";
