// Nothing that a component test sends goes over the network.
import './testing-adapter';
