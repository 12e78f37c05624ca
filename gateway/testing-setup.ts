// The clients choose how to send when they are made, so this comes before every component test.
import './testing-adapter';
