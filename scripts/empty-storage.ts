// Test files that run one after another in the same page share its storage. A draft left by one would appear in the next.
localStorage.clear()
sessionStorage.clear()
