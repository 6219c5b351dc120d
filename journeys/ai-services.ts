export { cleanPlainText } from "../src/ai/names/clean-reply";
export { shieldWithNames } from "../src/ai/names/name-shield";
export { fitParentMessage } from "../src/ai/prompts/parent-message";
export { withTeacherGender } from "../src/ai/prompts/teacher-address";
export { callAi } from "../src/ai/request/call-ai";
export { studentContext } from "../src/ai/request/student-context";
