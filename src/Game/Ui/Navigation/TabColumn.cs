namespace Rollendra.Game.Ui;

/// <summary>Marks a column of a form, which Tab walks to its end before it goes to the one beside it.</summary>
public sealed class TabColumn : Component;
