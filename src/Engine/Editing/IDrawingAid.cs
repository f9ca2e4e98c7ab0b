namespace Rollendra.Engine.Editing;

/// <summary>Marks an object that only shows a range, a path or the like: it is no part of the size of the thing it belongs to.</summary>
public interface IDrawingAid;
