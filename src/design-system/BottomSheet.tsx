// Panels that come from an edge of the screen: from below on a phone, from the side for navigation.
import type { ReactNode } from "react";
import { Modal, type ModalProps } from "./Modal.js";

export function BottomSheet({ panelClassName, ...props }: ModalProps) {
  return <Modal {...props} presentation="bottom-sheet" panelClassName={panelClassName} />;
}

type DrawerProps = {
  open: boolean;
  onClose: () => void;
  title: ReactNode;
  subtitle?: ReactNode;
  side?: "start" | "end";
  contentClassName?: string;
  children: ReactNode;
};

export function Drawer({ side = "start", subtitle, ...props }: DrawerProps) {
  return <Modal {...props} context={subtitle} presentation={side === "start" ? "drawer-start" : "drawer-end"} />;
}
