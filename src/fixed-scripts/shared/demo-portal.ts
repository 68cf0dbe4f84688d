import '../../home/demo-mode.ts';
