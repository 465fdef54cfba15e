// Counts the legal move sequences of well-known chess positions; the counts are published constants.
using System;
using System.Collections.Generic;
using System.Linq;

enum Kind : byte { None, Pawn, Knight, Bishop, Rook, Queen, King }

enum Side : sbyte { Black = -1, Nobody, White }

[Flags]
enum Castling { None = 0, WhiteShort = 1, WhiteLong = 2, BlackShort = 4, BlackLong = 8 }

struct Piece {
  const string Letters = ".pnbrqk";

  public readonly Kind Kind;
  public readonly Side Side;

  public Piece(Kind kind, Side side) {
    Kind = kind;
    Side = side;
  }

  public bool IsEmpty => Kind == Kind.None;

  public bool Is(Kind kind, Side side) => Kind == kind && Side == side;

  public static explicit operator Piece(char letter) =>
      new Piece((Kind)Letters.IndexOf(char.ToLower(letter)), char.IsUpper(letter) ? Side.White : Side.Black);
}

struct Move {
  public readonly int From, To;
  public readonly Kind Promotion;

  public Move(int from, int to, Kind promotion = Kind.None) {
    From = from;
    To = to;
    Promotion = promotion;
  }
}

// Squares are numbered 16 * rank + file, so that one mask tells whether a step has left the board.
class Board {
  static readonly int[] Straight = { 1, -1, 16, -16 };
  static readonly int[] Diagonal = { 15, 17, -15, -17 };
  static readonly int[] Around = Straight.Concat(Diagonal).ToArray();
  static readonly int[] Leaps = { 14, 18, 31, 33, -14, -18, -31, -33 };

  static readonly Dictionary<Kind, int[]> Steps = new Dictionary<Kind, int[]> {
    [Kind.Knight] = Leaps, [Kind.Bishop] = Diagonal, [Kind.Rook] = Straight, [Kind.Queen] = Around, [Kind.King] = Around
  };

  static readonly Dictionary<int, Castling> RightsAt = new Dictionary<int, Castling> {
    { 0x00, Castling.WhiteLong }, { 0x07, Castling.WhiteShort }, { 0x04, Castling.WhiteLong | Castling.WhiteShort },
    { 0x70, Castling.BlackLong }, { 0x77, Castling.BlackShort }, { 0x74, Castling.BlackLong | Castling.BlackShort }
  };

  Piece[] _squares = new Piece[128];
  Side _turn;
  Castling _rights;
  int? _passed;

  public Board(string notation) {
    var fields = notation.Split(' ');
    int square = 0x70;
    foreach (char c in fields[0]) {
      if (c == '/') square -= 24;
      else if (char.IsDigit(c)) square += c - '0';
      else _squares[square++] = (Piece)c;
    }
    _turn = fields[1] == "w" ? Side.White : Side.Black;
    _rights = fields[2].Trim('-').Aggregate(Castling.None, (all, c) => all | (Castling)(1 << "KQkq".IndexOf(c)));
  }

  Side Enemy => (Side)(-(int)_turn);

  public bool IsInCheck => IsAttacked(KingOf(_turn), Enemy);

  static bool IsInside(int square) => (square & 0x88) == 0;

  int KingOf(Side side) => Array.FindIndex(_squares, piece => piece.Is(Kind.King, side));

  bool Holds(int square, Kind kind, Side side) => IsInside(square) && _squares[square].Is(kind, side);

  bool IsAttacked(int square, Side by) {
    int behind = square - 16 * (int)by;
    if (Holds(behind - 1, Kind.Pawn, by) || Holds(behind + 1, Kind.Pawn, by)) return true;
    for (int i = 0; i < Around.Length; i++) {
      if (Holds(square + Leaps[i], Kind.Knight, by) || Holds(square + Around[i], Kind.King, by)) return true;
      int at = square;
      do at += Around[i];
      while (IsInside(at) && _squares[at].IsEmpty);
      if (Holds(at, Kind.Queen, by) || Holds(at, i < Straight.Length ? Kind.Rook : Kind.Bishop, by)) return true;
    }
    return false;
  }

  IEnumerable<int> PawnTargets(int from) {
    int forward = 16 * (int)_turn, ahead = from + forward;
    if (_squares[ahead].IsEmpty) {
      yield return ahead;
      if (from >> 4 == (_turn == Side.White ? 1 : 6) && _squares[ahead + forward].IsEmpty) yield return ahead + forward;
    }
    foreach (int to in new[] { ahead - 1, ahead + 1 }) {
      if (IsInside(to) && (_squares[to].Side == Enemy || to == _passed)) yield return to;
    }
  }

  void AddPawnMoves(int from, List<Move> moves) {
    foreach (int to in PawnTargets(from)) {
      if ((to >> 4) % 7 != 0) moves.Add(new Move(from, to));
      else for (var kind = Kind.Knight; kind <= Kind.Queen; kind++) moves.Add(new Move(from, to, promotion: kind));
    }
  }

  void AddSteps(int from, Kind kind, List<Move> moves) {
    foreach (int step in Steps[kind]) {
      for (int to = from + step; IsInside(to) && _squares[to].Side != _turn; to += step) {
        moves.Add(new Move(from, to));
        if (!_squares[to].IsEmpty || kind == Kind.Knight || kind == Kind.King) break;
      }
    }
  }

  void AddCastling(int king, int rook, List<Move> moves) {
    if (!_rights.HasFlag(RightsAt[rook])) return;
    int step = Math.Sign(rook - king);
    for (int at = king + step; at != rook; at += step) {
      if (!_squares[at].IsEmpty) return;
    }
    if (!IsAttacked(king, Enemy) && !IsAttacked(king + step, Enemy)) moves.Add(new Move(king, king + 2 * step));
  }

  List<Move> Candidates() {
    var moves = new List<Move>();
    for (int from = 0; from < _squares.Length; from++) {
      if (_squares[from].Side != _turn) continue;
      switch (_squares[from].Kind) {
        case Kind.Pawn:
          AddPawnMoves(from, moves);
          break;
        case Kind.King:
          int corner = _turn == Side.White ? 0x00 : 0x70;
          AddCastling(from, corner, moves);
          AddCastling(from, corner + 7, moves);
          goto default;
        default:
          AddSteps(from, _squares[from].Kind, moves);
          break;
      }
    }
    return moves;
  }

  void Shift(int from, int to) {
    _squares[to] = _squares[from];
    _squares[from] = default(Piece);
    if (RightsAt.TryGetValue(from, out var lost)) _rights &= ~lost;
    if (RightsAt.TryGetValue(to, out lost)) _rights &= ~lost;
  }

  Board After(Move move) {
    var next = (Board)MemberwiseClone();
    next._squares = (Piece[])_squares.Clone();
    next._turn = Enemy;
    next.Shift(move.From, move.To);

    var kind = _squares[move.From].Kind;
    int distance = move.To - move.From, middle = move.From + distance / 2;
    next._passed = kind == Kind.Pawn && Math.Abs(distance) == 32 ? middle : (int?)null;
    if (kind == Kind.Pawn && move.To == _passed) next._squares[move.To - 16 * (int)_turn] = new Piece();
    if (kind == Kind.King && Math.Abs(distance) == 2) next.Shift(move.From + (distance > 0 ? 3 : -4), middle);
    if (move.Promotion != Kind.None) next._squares[move.To] = new Piece(move.Promotion, _turn);
    return next;
  }

  public IEnumerable<Board> Successors() =>
      from move in Candidates()
      let next = After(move)
      where !next.IsAttacked(next.KingOf(_turn), Enemy)
      select next;
}

static class ChessPerft {
  static readonly (string Name, string Notation, int Depth)[] Positions = {
    ("opening", "rnbqkbnr/pppppppp/8/8/8/8/PPPPPPPP/RNBQKBNR w KQkq", 3),
    ("castles", "r3k2r/p1ppqpb1/bn2pnp1/3PN3/1p2P3/2N2Q1p/PPPBBPPP/R3K2R w KQkq", 2),
    ("endgame", "8/2p5/3p4/KP5r/1R3p1k/8/4P1P1/8 w -", 3),
    ("promotions", "r3k2r/Pppp1ppp/1b3nbN/nP6/BBP1P3/q4N2/Pp1P2PP/R2Q1RK1 w kq", 2)
  };

  static void Main() {
    foreach (var position in Positions) {
      var boards = new List<Board> { new Board(position.Notation) };
      for (int depth = 1; depth <= position.Depth; depth++) {
        boards = boards.SelectMany(board => board.Successors()).ToList();
        int checks = boards.Count(board => board.IsInCheck);
        Console.WriteLine($"{position.Name,-10} {depth} {boards.Count,6:N0} positions, {checks} in check");
      }
    }
  }
}
