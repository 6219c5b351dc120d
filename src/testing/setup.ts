import "@/shell/look/style.css";

// Files that follow each other share a browser, and modules read what an earlier one has left as soon as they load.
localStorage.clear();
sessionStorage.clear();
