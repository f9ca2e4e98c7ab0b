namespace Rollendra.Game.Data;

/// <summary>The slot of a local player. <see cref="None"/> means everybody, for example in the controls of the menus.</summary>
public enum PlayerSlot { None, P1, P2, P3, P4 }
