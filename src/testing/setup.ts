import "@/shell/look/style.css";
