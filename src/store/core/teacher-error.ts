/** Refuses with a sentence that the teacher reads. What breaks a rule of the program is a plain `Error`: no screen shows its message. */
export class TeacherError extends Error {
  override readonly name: string = "TeacherError";
}
