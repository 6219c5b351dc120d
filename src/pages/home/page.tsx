import { HomePage } from "@/teaching/home/home-page";

export default function Page() {
  return <HomePage />;
}
