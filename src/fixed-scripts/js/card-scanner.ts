import '../../training/capture/card-scanner.ts';
