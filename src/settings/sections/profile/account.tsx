export { AccountSection as Section } from "@/sync/account/sign-in/account-section";
