namespace Rollendra.Game.Data;

/// <summary>The slot of a local player. <see cref="None"/> stands for menus and the system's own input.</summary>
public enum PlayerSlot { None, P1, P2, P3, P4 }
