using Jitter2.Collision;
using Jitter2.DataStructures;

namespace Rollendra.Engine.Physics.Solver;

/// <summary>Takes what a search of the tree finds, without a virtual call for each.</summary>
internal readonly struct SolidSink(List<Solid> found) : ISink<IDynamicTreeProxy>
{
    public void Add(in IDynamicTreeProxy proxy) => found.Add((Solid)proxy);
}
